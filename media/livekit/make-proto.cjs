// Writes the part of the LiveKit core's protocol that this client speaks, as one .proto file, from
// the message descriptors on npm. To be run when the core is upgraded or another request is needed,
// in a folder outside the project, with the version of the project's package.json:
//   npm install --force --ignore-scripts @livekit/rtc-ffi-bindings@0.12.75 @bufbuild/protobuf@1.10.1
//   NODE_PATH=node_modules node PROJECT/media/livekit/make-proto.cjs PROJECT/media/livekit/core.proto
const fs = require('fs');
const ffi = require('@livekit/rtc-ffi-bindings/proto/ffi_pb.js');
const { ScalarType } = require('@bufbuild/protobuf');

const PACKAGE = 'livekit.proto';
// Of the requests, their responses and the top level's events only these are taken over.
const USED = new Set(`
  connect ready_for_room_event disconnect room_event simulate_scenario
  publish_track unpublish_track local_track_mute publish_data set_local_name get_stats
  set_subscribed update_remote_track_publication_dimension
  new_video_source create_video_track capture_video_frame new_video_stream video_stream_event
  new_audio_source create_audio_track capture_audio_frame new_audio_stream audio_stream_event
  new_apm apm_process_stream apm_process_reverse_stream apm_set_stream_delay
  panic`.trim().split(/\s+/));
// Below the top level these fall away. Whatever owns a handle has to stay, so that it can be dropped.
const UNUSED = /sip|transcription|chat_message|data_track|e2ee/;

const scalar = (t) => ScalarType[t].toLowerCase();
const local = (type) => type.typeName.slice(PACKAGE.length + 1); // "Outer.Inner" for nested types

const ROOTS = [ffi.FfiRequest, ffi.FfiResponse, ffi.FfiEvent];
const isTaken = (type) => (f) => !f.oneof || (ROOTS.includes(type) ? USED.has(f.name) : !UNUSED.test(f.name));
const fields = (type) => (type?.fields?.list() ?? []).filter(isTaken(type));

// Every type reachable from the three roots, by its name inside the package.
const types = new Map();
const visit = (type) => {
  if (types.get(local(type))) return;
  types.set(local(type), type);
  const outer = local(type).split('.').slice(0, -1).join('.');
  if (outer && !types.has(outer)) types.set(outer, null); // only a scope, unless it is reached later
  for (const f of fields(type)) {
    const t = f.kind === 'map' ? f.V.T : f.T;
    if (typeof t === 'object' || typeof t === 'function') visit(t);
  }
};
ROOTS.forEach(visit);

const fieldType = (f) =>
  f.kind === 'scalar' ? scalar(f.T)
  : f.kind === 'map' ? `map<${scalar(f.K)}, ${f.V.kind === 'scalar' ? scalar(f.V.T) : local(f.V.T)}>`
  : local(f.T);

const field = (f) => {
  const label = f.kind === 'map' || f.oneof ? '' : f.repeated ? 'repeated ' : f.req ? 'required ' : 'optional ';
  return `${label}${fieldType(f)} ${f.name} = ${f.no};`;
};

function* print(name, indent) {
  const type = types.get(name);
  const id = name.split('.').pop();
  if (type?.values) {
    yield `${indent}enum ${id} {`;
    for (const v of type.values) yield `${indent}  ${v.name} = ${v.no};`;
  } else {
    yield `${indent}message ${id} {`;
    for (const inner of types.keys())
      if (inner.startsWith(name + '.') && !inner.slice(name.length + 1).includes('.')) yield* print(inner, indent + '  ');
    const taken = isTaken(type);
    for (const member of type?.fields.byMember() ?? []) {
      if (member.kind !== 'oneof') yield `${indent}  ${field(member)}`;
      else {
        yield `${indent}  oneof ${member.name} {`;
        for (const f of member.fields) if (taken(f)) yield `${indent}    ${field(f)}`;
        yield `${indent}  }`;
      }
    }
  }
  yield `${indent}}`;
}

const out = ['syntax = "proto2";', `package ${PACKAGE};`];
for (const name of [...types.keys()].filter((n) => !n.includes('.')).sort()) out.push('', ...print(name, ''));
fs.writeFileSync(process.argv[2], out.join('\n') + '\n');
