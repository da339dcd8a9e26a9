/*
 * Shows a batch while it is being sent and what became of it afterwards. Progress, the current
 * name, the stop action and the results come from envio; this step only counts, orders and exports
 * them. The summary waits until sending ends, while the table is drawn from the start and takes in
 * results as they come.
 */
import { quantidadeComNome } from '@/data/calendario/textos'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { corDoTexto } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { linkDoEnvelope } from '../envelope/situacao'
import type { ResultadoDoLote } from './enviarLote'
import { baixarRelatorioDoLote } from './relatorioDoLote'
import type { useEnvioDoLote } from './useEnvioDoLote'

const COLUNAS: readonly Coluna<ResultadoDoLote>[] = [
  {
    key: 'nome',
    header: 'Quem',
    cede: { peso: 1, minimoPx: 160 },
    // Only a result with an envelopeId has a page to link to; otherwise the plain name is shown.
    render: ({ nome, envelopeId }) =>
      envelopeId ? <LinkDeRota to={linkDoEnvelope(envelopeId)}>{nome}</LinkDeRota> : nome,
  },
  {
    key: 'detalhe',
    header: 'O que houve',
    render: ({ ok, detalhe }) => <span className={`whitespace-normal ${ok ? '' : corDoTexto.grave}`}>{detalhe}</span>,
  },
]

interface Props {
  titulo: string
  envio: ReturnType<typeof useEnvioDoLote>
}

export function PassoDosResultados({ titulo, envio }: Props) {
  const { andamento, atual, parar, resultados, enviando, porEnviar } = envio
  // People not reached are not in this sum: with 10 results, 8 of them ok, and porEnviar at 5, the
  // notice reports 8 sent, 2 with problems and 5 still to send.
  const enviados = resultados.filter(({ ok }) => ok).length
  const comProblema = resultados.length - enviados
  // The table sorts a copy because sort works in place and would reorder the array owned by envio.
  // Number(false) is 0 and Number(true) is 1, so failures come first, and equal results keep their
  // sending order.
  return (
    <>
      <BarraDeAndamento rotulo={`Enviando a ${atual}`} andamento={andamento} aoParar={parar} />
      {!enviando && (
        <Aviso gravidade={comProblema || porEnviar ? 'atencao' : 'certo'} papel="status">
          {`${quantidadeComNome(enviados, 'documento enviado', 'documentos enviados')}`}
          {comProblema > 0 && `, ${comProblema} com problema`}.
          {porEnviar > 0 &&
            ` Você parou antes de ${quantidadeComNome(porEnviar, 'pessoa', 'pessoas')}: volte à conferência para enviar só a quem falta.`}
        </Aviso>
      )}
      <div>
        {/* Os que falharam primeiro: é por eles que alguém tem de fazer alguma coisa. */}
        <DataTable
          columns={COLUNAS}
          data={[...resultados].sort((a, b) => Number(a.ok) - Number(b.ok))}
          getRowId={({ chave }) => chave}
          emptyMessage="Começando…"
        />
      </div>
      <div>
        <BotaoDeExportar
          disabled={enviando || !resultados.length}
          exportar={() => baixarRelatorioDoLote(titulo, resultados)}
        >
          Baixar o resultado (CSV)
        </BotaoDeExportar>
      </div>
    </>
  )
}
