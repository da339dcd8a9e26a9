/*
 * Fetches public fares on request and lets the person choose which ones go into the fare table.
 * The hook holds the search, the suggestions and the ticks; this component shows them and, on
 * confirmation, passes a new table to aoMudar, then closes the panel. That changes the draft only,
 * so the form still has to be saved. Errors and notices come with a link to the official page, and
 * a feed without suggestions opens no list.
 */
import { CloudDownload } from 'lucide-react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import type { TarifaVt } from '../../tipos'
import { FONTE_PADRAO, FONTES_DAS_TARIFAS } from '../feed/fontes'
import { aplicarSugestoesDeTarifa, type SugestaoDeTarifa } from '../feed/sugestoes'
import { useTarifasDaPrefeitura } from '../feed/useTarifasDaPrefeitura'

/**
 * Says what accepting a suggestion would do, trying the cases from least to most known: no such
 * fare, a fare without a price, the same price, a different price. With atualCentavos 400,
 * precoCentavos 440 and variacaoPct 10, the last case ends in "(+10%)"; a negative variation
 * already carries its own sign.
 */
function oQueMuda(sugestao: SugestaoDeTarifa, tabela: readonly TarifaVt[]): string {
  const { tarifaId, atualCentavos, precoCentavos, variacaoPct } = sugestao
  const linha = tabela.find(({ id }) => id === tarifaId)
  // The fare is looked up in the present table, so a suggestion whose fare is not there reads as a
  // new one.
  if (!linha) return 'entra como tarifa nova'
  // Comes before the comparisons because a fare at 0 has no earlier price to confirm or to measure
  // a percentage from.
  if (!atualCentavos) return `dá valor a “${linha.nome}”`
  if (atualCentavos === precoCentavos) return `confirma o preço de “${linha.nome}”`
  return `“${linha.nome}” está em ${formatarCentavos(atualCentavos)} (${variacaoPct > 0 ? '+' : ''}${variacaoPct}%)`
}

interface Props {
  tabela: readonly TarifaVt[]
  aoMudar: (tabela: TarifaVt[]) => void
}

export function PainelDaPrefeitura({ tabela, aoMudar }: Props) {
  const notify = useToast()
  const painel = useTarifasDaPrefeitura(tabela)
  // The search button passes false the first time and true once there is a feed or an error, which
  // is also when its label turns into "Buscar de novo".
  const { buscando, feed, sugestoes, escolhidas, erro, aviso, pagina } = painel
  const { nome: fonte, lugar } = FONTES_DAS_TARIFAS[FONTE_PADRAO]
  const siteOficial = <BotaoDeLink href={pagina}>Ver no site oficial</BotaoDeLink>

  function usar() {
    // Works from the current table and the ticked suggestions, and the result replaces the whole
    // list in the draft. The button stays disabled while nothing is ticked, so this does not run
    // with an empty choice.
    aoMudar(aplicarSugestoesDeTarifa(tabela, escolhidas, agoraEmISO(), lugar))
    painel.fechar()
    // escolhidas is the list read at render, so the count still refers to what was just applied
    // although the panel has already been closed.
    notify(`${pluralizar(escolhidas.length, 'preço foi', 'preços foram')} para a tabela. Salve para valer.`)
  }

  return (
    <div className="flex flex-col gap-3">
      <Botao
        variante="secundario"
        className="self-start"
        disabled={buscando}
        icone={<CloudDownload aria-hidden size={16} />}
        onClick={() => void painel.buscarTarifasDaPrefeitura(!!feed || !!erro)}
      >
        {buscando ? 'Buscando…' : feed || erro ? 'Buscar de novo' : 'Buscar tarifas da prefeitura'}
      </Botao>
      {erro && (
        <Aviso gravidade="impede" papel="alert" acoes={siteOficial}>
          {erro}
        </Aviso>
      )}
      {aviso && <Aviso acoes={siteOficial}>{aviso}</Aviso>}
      {feed && sugestoes.length > 0 && (
        <div className="rounded-lg border border-slate-200">
          <p className="rounded-t-lg border-b border-slate-200 bg-slate-50 px-3 py-2 text-xs text-slate-600">
            {feed.ensaio
              ? 'Ensaio: preços inventados, porque este é o ambiente de demonstração.'
              : `${fonte}${feed.dataFeed ? `, arquivo de ${diaBr(feed.dataFeed)}` : ''}.`}
          </p>
          <div className="px-3 py-1">
            {sugestoes.map(sugestao => (
              <LinhaDeMarcar
                key={sugestao.modo}
                checked={escolhidas.includes(sugestao)}
                aoMudar={marcado => painel.marcar(sugestao.modo, marcado)}
                detalhe={`${pluralizar(sugestao.linhas, 'linha', 'linhas')} · ${oQueMuda(sugestao, tabela)}`}
              >
                {sugestao.nome}: <b className="tabular-nums">{formatarCentavos(sugestao.precoCentavos)}</b>{' '}
                {sugestao.suspeita && <Selo tom="atencao">mudou muito: confira</Selo>}
              </LinhaDeMarcar>
            ))}
          </div>
          <div className="flex flex-wrap justify-end gap-2 border-t border-slate-200 p-3">
            <Botao variante="fantasma" onClick={painel.fechar}>
              Fechar
            </Botao>
            <Botao variante="escritorio" disabled={!escolhidas.length} onClick={usar}>
              Usar os preços marcados
            </Botao>
          </div>
        </div>
      )}
    </div>
  )
}
