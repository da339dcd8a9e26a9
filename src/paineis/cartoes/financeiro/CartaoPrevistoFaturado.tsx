/*
 * Compares what each contract should bill in the month with what was billed, as percentage bars.
 * The rows of the analysis are split into comparable and excluded ones; the comparable ones are
 * sorted by difference and feed the bars, while the excluded ones appear just as a count and a
 * reason in the footer. The first row after sorting also sets the card's tone and the sentence
 * shown on screen.
 */
import { GitCompareArrows } from 'lucide-react'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { type LinhaDoConfronto, leituraPrevistoRealizado } from '@/financeiro/margens/previstoRealizado'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { useMargensDoMes } from './useMargensDoMes'

const TITULO = 'Contrato: previsto × faturado'
/**
 * Any one of these keys in a contract's faltando list takes it out of the comparison. Other keys
 * leave it in.
 */
const NAO_SE_COMPARA = ['mes-parcial', 'fora-de-vigencia', 'suspenso']

/** Os que têm um valor mensal inteiro para comparar, do menos faturado ao mais; e os outros. */
function separarComparaveis(linhas: readonly LinhaDoConfronto[]) {
  // A null or zero forecast is rejected too, so the rows that reach the bars have a divisor.
  const compara = ({ receitaPrevistaCentavos, faltando }: LinhaDoConfronto) =>
    !!receitaPrevistaCentavos && !faltando.some(({ chave }) => NAO_SE_COMPARA.includes(chave))
  // filter returns a new array, so sorting does not reorder the shared analysis. Differences go up
  // from the most negative: -50_000, then 0, then 20_000, with a missing difference counted as 0.
  return {
    comparaveis: linhas
      .filter(compara)
      .sort((a, b) => (a.receitaDiferencaCentavos ?? 0) - (b.receitaDiferencaCentavos ?? 0)),
    fora: linhas.filter(linha => !compara(linha)),
  }
}

/**
 * Billing 75_000 of 100_000 cents gives 75. The result is not capped, so 120_000 of 100_000 gives
 * 120, while the bars use 100 as their maximum.
 */
const faturadoPct = ({ receitaPrevistaCentavos, receitaFaturadaCentavos }: LinhaDoConfronto): number =>
  receitaPrevistaCentavos ? Math.round((receitaFaturadaCentavos / receitaPrevistaCentavos) * 100) : 0

export function CartaoPrevistoFaturado() {
  const { modo, estilo } = usePainel()
  const { analises, leitura, porque, mes, dre, nomeDoCliente, semFolha } = useMargensDoMes()
  const { comparaveis, fora } = separarComparaveis(analises?.confronto.linhas ?? [])
  const janela = useJanelaDaLista(comparaveis.length)
  if (!analises)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<GitCompareArrows />}
        leitura={leitura}
        motivo={porque('Não consegui ler contratos e faturas agora — sem os dois não existe comparação.')}
      />
    )
  // Thanks to the sort, the first row has the lowest difference. If there is none, the card is
  // hidden even when excluded contracts exist.
  const [pior] = comparaveis
  if (!pior) return null
  const tom = (pior.receitaDiferencaCentavos ?? 0) < 0 ? 'atencao' : 'neutro'
  const nome = (clienteId: string) => nomeDoCliente(clienteId) ?? seNaoVeio('clientes', 'cliente removido')
  // Absent parts become undefined and are filtered out before joining, so no stray separators
  // remain. The excluded contracts share one count, but the reason is taken from the first of
  // them.
  const rodape = [
    `competência ${mes}`,
    `${pluralizar(comparaveis.length, 'contrato', 'contratos')} com valor mensal para comparar`,
    fora[0] && `${fora.length} fora: ${fora[0].faltando[0]?.texto ?? 'Sem valor mensal para comparar.'}`,
    analises.confronto.avisos[0],
  ]
  // The closing sentence is about the first contract of the full list, whichever page is visible,
  // and appears just in 'tela' mode.
  return (
    <MolduraDoCartao
      titulo={`${TITULO} em ${mes}`}
      icone={<GitCompareArrows />}
      tom={tom}
      rodape={semFolha + rodape.filter(Boolean).join(' · ')}
      atalho={{ para: dre, texto: 'abrir o confronto completo' }}
    >
      <BarrasHorizontais
        estilo={estilo}
        maximo={100}
        formatar={valor => `${valor}%`}
        linhas={comparaveis.slice(janela.inicio, janela.fim).map(linha => ({
          rotulo: [nome(linha.clienteId), linha.numero].filter(Boolean).join(' · '),
          valor: faturadoPct(linha),
          tom: tomDoPercentual(faturadoPct(linha)),
          apoio: `· ${formatarCentavos(linha.receitaFaturadaCentavos)} de ${formatarCentavos(linha.receitaPrevistaCentavos ?? 0)}`,
        }))}
      />
      <MaisDaLista de={janela} />
      {modo === 'tela' && (
        <LinhaDoCartao tom={tom}>
          <b>{nome(pior.clienteId)}</b>
          <TextoApagado> — {leituraPrevistoRealizado(pior)}</TextoApagado>
        </LinhaDoCartao>
      )}
    </MolduraDoCartao>
  )
}
