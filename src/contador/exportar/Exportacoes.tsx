/*
 * Shows the export lots of one company and month and lets the user generate the next ones. The URL
 * filters give the competencia, which drives both the paged list and the GerarLote button;
 * generation runs on the server and comes back as lot numbers or, with nothing new, as a summary
 * of what stayed out.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../entrar/area'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { BarraDeFiltros } from '../pecas/BarraDeFiltros'
import { filtroDaCompetencia } from '../pecas/filtroDaCompetencia'
import { useListaPaginada } from '../pecas/leituras'
import { RodapeDaLista } from '../pecas/RodapeDaLista'
import { TelaDaCentral, VazioDaCentral } from '../pecas/TelaDaCentral'
import { useFiltrosDaUrl } from '../pecas/useFiltrosDaUrl'
import { resumoForaDoLote } from './arquivoDoLote'
import { LinhaDoLote } from './LinhaDoLote'
import { despesasNosLotes } from './lotesDoMes'
import { EXPORTACOES, type LoteDeExportacao } from './tipos'

/**
 * The import is type-only, so the server function's types reach the call without its code entering
 * the client bundle.
 */
const gerarLote = noServidor<typeof import('./servidor/contabilGerarLote.funcao')>('contabilGerarLote')

const AJUDA =
  'O primeiro lote de um mês leva todas as faturas e contas a pagar dele; os seguintes, só o que mudou, com o estorno do que já tinha ido. Importe todos, na ordem dos números.'

/**
 * Mounted with a key of company and month, so a result message from one month doesn't show under
 * another.
 */
function GerarLote({ competencia }: { competencia: string }) {
  const { orgId, empresaId } = useArea()
  const { indo, erro, rodar } = useAcaoDaCentral()
  const [feito, setFeito] = useState('')
  async function gerar() {
    // Clears the earlier message first, or it would stay on screen while the new request runs.
    setFeito('')
    const { numeros, foraDoLote } = await gerarLote({ orgId, empresaId, competencia })
    const fora = resumoForaDoLote(foraDoLote)
    // Numbers 3 and 4 give "Lotes gerados: nº 3, 4.". The && below relies on fora being a string:
    // an empty one adds nothing to the sentence.
    if (numeros.length) setFeito(`${numeros.length > 1 ? 'Lotes gerados' : 'Lote gerado'}: nº ${numeros.join(', ')}.`)
    else setFeito(`Nada de novo para exportar neste mês.${fora && ` Fora dos lotes: ${fora}.`}`)
  }
  return (
    <>
      <BotaoDaCentral className="self-start" ocupado={!!indo} onClick={() => rodar('gerar', gerar, 'gerar o lote')}>
        Gerar lote de {mesBr(competencia)}
      </BotaoDaCentral>
      <AvisoDaCentral tom={erro ? 'erro' : 'ok'}>{erro ?? feito}</AvisoDaCentral>
    </>
  )
}

export function Exportacoes() {
  const { orgId, empresaId, vinculo } = useArea()
  const daUrl = useFiltrosDaUrl('exportacoes', vinculo.empresas)
  const { competencia, barra } = filtroDaCompetencia(daUrl.filtros)
  // Newest first, ten at a time, so the importing order that AJUDA asks for runs from the bottom
  // of the list up.
  const lista = useListaPaginada<LoteDeExportacao>(EXPORTACOES, orgId, empresaId, {
    pagina: 10,
    filtros: [onde('competencia', '==', competencia)],
    ordem: ['numero', 'desc'],
  })
  const { dados: lotes, carregando, erro, temMais } = lista
  const despesas = despesasNosLotes(lotes)
  // despesas sums just the loaded lots, so the total waits until temMais is false: with 12 lots,
  // the first ten would give a partial sum. The skeleton shows only while no lot is loaded, so
  // fetching a further page leaves the list in place.
  return (
    <TelaDaCentral tela="exportacoes" erro={erro} ajuda={AJUDA}>
      <BarraDeFiltros {...daUrl} {...barra} />
      <GerarLote key={empresaId + competencia} competencia={competencia} />
      {carregando && !lotes.length && <Esqueleto linhas={2} altura="h-32" />}
      {!carregando && !erro && !lotes.length && (
        <VazioDaCentral titulo="Nenhum lote neste mês">
          Com o plano de contas publicado, gere o primeiro pelo botão acima.
        </VazioDaCentral>
      )}
      {!temMais && despesas.quantos > 0 && (
        <p className="text-sm text-slate-600">
          Sem o que foi estornado, {despesas.lotes.length > 1 ? 'nos lotes' : 'no lote'} nº {despesas.lotes.join(', ')}:{' '}
          {pluralizar(despesas.quantos, 'conta a pagar', 'contas a pagar')}, {formatarCentavos(despesas.centavos)}.
        </p>
      )}
      <ul className="flex flex-col gap-3 empty:hidden">
        {lotes.map(lote => (
          <LinhaDoLote key={lote.id} lote={lote} />
        ))}
      </ul>
      <RodapeDaLista lista={lista} />
    </TelaDaCentral>
  )
}
