import { quantidadeComNome } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { comoRecebe } from '../enviar/PassoDeRevisao'
import type { ConferenciaDoDestinatario } from './conferirDestinatarios'
import type { Lote } from './useLote'

const QUEM: Coluna<ConferenciaDoDestinatario> = {
  key: 'quem',
  header: 'Quem',
  cede: { peso: 1, minimoPx: 160 },
  render: ({ rotulo, destinatario: { avisos } }) => <ComApoio apoio={avisos}>{rotulo}</ComApoio>,
}
const PRONTOS = [
  QUEM,
  { key: 'como', header: 'Como recebe', render: ({ destinatario }) => comoRecebe(destinatario.pessoa) },
] satisfies Coluna<ConferenciaDoDestinatario>[]
const PARADOS = [
  QUEM,
  {
    key: 'problemas',
    header: 'O que impede',
    render: ({ problemas }) => (
      <ul className="whitespace-normal">
        {problemas.map(problema => (
          <li key={problema}>{problema}</li>
        ))}
      </ul>
    ),
  },
] satisfies Coluna<ConferenciaDoDestinatario>[]

interface Props {
  lote: Lote
  conferidos: readonly ConferenciaDoDestinatario[]
}

export function PassoDaConferencia({ lote, conferidos }: Props) {
  const { fixos, rascunho } = lote
  const prontos = conferidos.filter(({ ok }) => ok)
  const parados = conferidos.filter(({ ok }) => !ok)
  const vagos = fixos.filter(({ pessoa }) => !pessoa).map(({ papel }) => papel.rotulo)
  return (
    <>
      <Aviso gravidade={prontos.length ? 'certo' : 'impede'}>
        <b>{`${quantidadeComNome(prontos.length, 'pessoa vai receber', 'pessoas vão receber')} “${rascunho.titulo}”.`}</b>
        {parados.length > 0 &&
          ` ${quantidadeComNome(parados.length, 'fica de fora', 'ficam de fora')}, pelo que está dito abaixo.`}
      </Aviso>
      {vagos.length > 0 && (
        <Aviso>{`Ninguém preenche: ${vagos.join(', ')}. Os documentos saem sem ${vagos.length === 1 ? 'essa assinatura' : 'essas assinaturas'}.`}</Aviso>
      )}
      {parados.length > 0 && (
        <section aria-label="Não vão receber" className="flex flex-col gap-2">
          <h3 className="text-sm font-semibold text-slate-900">Não vão receber</h3>
          <div className="rounded-lg border border-slate-200">
            <DataTable columns={PARADOS} data={parados} pageSize={10} getRowId={({ chave }) => chave} />
          </div>
          <NotaDoFormulario>
            Quem já recebeu este documento, com este título, não recebe outro enquanto não responder.
          </NotaDoFormulario>
        </section>
      )}
      {prontos.length > 0 && (
        <section aria-label="Vão receber" className="flex flex-col gap-2">
          <h3 className="text-sm font-semibold text-slate-900">Vão receber</h3>
          <div className="rounded-lg border border-slate-200">
            <DataTable columns={PRONTOS} data={prontos} pageSize={10} getRowId={({ chave }) => chave} />
          </div>
        </section>
      )}
    </>
  )
}
