/*
 * Shows the outcome of the check before anything is sent: how many will receive the document, who
 * else signs each one, which roles stay empty and who is left out and why. It receives the checked
 * list ready-made and splits it by the ok flag, calculating no eligibility itself. Those left out
 * are grouped by reason, and those who will receive go to a paged table.
 */
import { quantidadeComNome } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { nomeDe } from '../envelope/situacao'
import { comoRecebe } from '../enviar/PassoDeRevisao'
import type { ConferenciaDoDestinatario } from './conferirDestinatarios'
import type { Lote } from './useLote'

const QUEM: Coluna<ConferenciaDoDestinatario> = {
  key: 'quem',
  header: 'Quem',
  cede: { peso: 1, minimoPx: 160 },
  // Warnings appear under the name but don't hold the person back; what does is a problem, and
  // those are listed by reason.
  render: ({ rotulo, destinatario: { avisos } }) => <ComApoio apoio={avisos}>{rotulo}</ComApoio>,
}
const PRONTOS = [
  QUEM,
  { key: 'como', header: 'Como recebe', render: ({ destinatario }) => comoRecebe(destinatario.pessoa) },
] satisfies Coluna<ConferenciaDoDestinatario>[]
/** Pelo motivo, e não pelo nome: é ele que se resolve, muitas vezes para todos de uma vez. */
function porMotivo(parados: readonly ConferenciaDoDestinatario[]): [motivo: string, rotulos: string[]][] {
  // Someone with two problems is listed under both. If Ana has X and Y and Rui has X, the result
  // is X with two names and Y with one, so the group counts can add up to more than the number of
  // people left out.
  const motivos = new Map<string, string[]>()
  for (const { rotulo, problemas } of parados)
    for (const problema of problemas) motivos.set(problema, [...(motivos.get(problema) ?? []), rotulo])
  // The reason affecting most people comes first; ties stay in the order in which the reasons were
  // first met.
  return [...motivos].sort(([, a], [, b]) => b.length - a.length)
}

interface Props {
  lote: Lote
  conferidos: readonly ConferenciaDoDestinatario[]
}

export function PassoDaConferencia({ lote, conferidos }: Props) {
  const { fixos, extras, rascunho } = lote
  const prontos = conferidos.filter(({ ok }) => ok)
  const parados = conferidos.filter(({ ok }) => !ok)
  // An empty role doesn't prevent sending: the documents go out without that signature, so the
  // sender is told here, before it happens.
  const vagos = fixos.filter(({ pessoa }) => !pessoa).map(({ papel }) => papel.rotulo)
  // Template roles that have a person and the added company signers, in that order; empty roles
  // drop out in the flatMap.
  const tambemRecebem = [...fixos.flatMap(({ pessoa }) => pessoa ?? []), ...extras].map(nomeDe)
  // With nobody ready the top notice changes from success to blocking. Reasons can serve as keys
  // because grouping made them unique, while names use their position, since two people may share
  // one.
  return (
    <>
      <Aviso gravidade={prontos.length ? 'certo' : 'impede'}>
        <b>{`${quantidadeComNome(prontos.length, 'pessoa vai receber', 'pessoas vão receber')} “${rascunho.titulo}”.`}</b>
        {parados.length > 0 &&
          ` ${quantidadeComNome(parados.length, 'fica de fora', 'ficam de fora')}, pelo que está dito abaixo.`}
      </Aviso>
      {tambemRecebem.length > 0 && (
        <NotaDoFormulario>{`Cada documento vai também a ${emLista(tambemRecebem)}.`}</NotaDoFormulario>
      )}
      {vagos.length > 0 && (
        <Aviso>{`Ninguém preenche: ${vagos.join(', ')}. Os documentos saem sem ${vagos.length === 1 ? 'essa assinatura' : 'essas assinaturas'}.`}</Aviso>
      )}
      {parados.length > 0 && (
        <section aria-label="Não vão receber" className="flex flex-col gap-2">
          <h3 className="text-sm font-semibold text-slate-900">Não vão receber</h3>
          <ul className="divide-y divide-slate-200 rounded-lg border border-slate-200 text-sm">
            {porMotivo(parados).map(([motivo, rotulos]) => (
              <li key={motivo}>
                <details>
                  <summary className="alvo cursor-pointer px-3 py-2.5 hover:bg-slate-50">
                    {`${motivo} `}
                    <b className="tabular-nums">({rotulos.length})</b>
                  </summary>
                  <ul className="max-h-56 overflow-y-auto px-3 pb-3 text-slate-700">
                    {rotulos.map((rotulo, i) => (
                      <li key={i}>{rotulo}</li>
                    ))}
                  </ul>
                </details>
              </li>
            ))}
          </ul>
          <NotaDoFormulario>
            Quem já recebeu este documento, com este título, não recebe outro enquanto não responder.
          </NotaDoFormulario>
        </section>
      )}
      {prontos.length > 0 && (
        <section aria-label="Vão receber" className="flex flex-col gap-2">
          <h3 className="text-sm font-semibold text-slate-900">Vão receber</h3>
          <DataTable columns={PRONTOS} data={prontos} pageSize={10} getRowId={({ chave }) => chave} />
        </section>
      )}
    </>
  )
}
