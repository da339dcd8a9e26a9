/*
 * Shows what overtime and night work have added up to since day 1 of the month, in money and in
 * hours. The readings are merged into one state first; only when they have all arrived are they
 * packed into a single object and given to useContaDoMes, which runs contarVariaveis over the
 * people. The results that are not null are summed and drawn as a large figure on a television or
 * as a framed card elsewhere. Memoised values link these steps, because a new object at any of
 * them passes for changed data further on.
 */
import { onde } from '@nuvem/cliente/banco'
import { Coins } from 'lucide-react'
import { useMemo } from 'react'
import { useReguaSindical } from '@/beneficios/useReguaSindical'
import { useParametrosDP } from '@/cadastro/parametros'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { duracaoEmHoras, mesBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { estadoDasLeituras, TUDO_LIDO } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { formatarHorasDecimais } from '@/folha/adicionais/valorDaHora'
import { useDiarias } from '@/ponto/frequencia/useRegistrosDoPonto'
import { usePainel } from '../../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado, TextoDoTom } from '../../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../../quadro/moldura/MolduraDoCartao'
import { contarVariaveis, type DadosDoMes, type VariaveisDeAlguem } from './contasDoMes'
import { useContaDoMes, useDadosDoMes } from './useContaDoMes'

/** As horas de todos contam; o dinheiro, só o de quem tem salário na ficha. */
function somar(pessoas: readonly VariaveisDeAlguem[]) {
  // With three people at 60 extra minutes each and one of them without a salary, extraMin is 180,
  // extraCentavos adds up two people and semSalario is 1. The warning built from semSalario
  // explains that gap between hours and money.
  const comSalario = pessoas.filter(({ temSalario }) => temSalario)
  return {
    extraMin: somaDe(pessoas, ({ extraMin }) => extraMin),
    noturnoMin: somaDe(pessoas, ({ noturnoMin }) => noturnoMin),
    horasNoturnas: somaDe(pessoas, ({ horasNoturnas }) => horasNoturnas),
    extraCentavos: somaDe(comSalario, ({ centavos }) => centavos.extra),
    noturnoCentavos: somaDe(comSalario, ({ centavos }) => centavos.noturno),
    semSalario: pessoas.length - comSalario.length,
    semHorario: pessoas.filter(({ temHorario }) => !temHorario).length,
  }
}

/** O noturno e a hora extra que a convenção de cada um manda pagar, se é ela que manda na folha. */
function useAdicionaisDoMes(dados: DadosDoMes | null) {
  const { regua, chave, carregando, erro } = useReguaSindical(useParametrosDP().config)
  const { convencoes, ...biblioteca } = useConvencoes()
  // While dados is still null the three names come out undefined, and the memo below answers null
  // instead of building rules from half the data.
  const { mes, postos, config } = dados ?? {}
  const adicionaisDe = useMemo(() => {
    if (!mes || !postos || !config) return null
    const base = baseDosAdicionais(config)
    return adicionaisPelaRegua({ regua, config, competencia: mes, postosById: postos, convencoes, base })
  }, [regua, config, mes, postos, convencoes])
  // A failure is swapped for a sentence the card can show; when there is none, the falsy value
  // passes through unchanged.
  const sindicatos = { carregando, erro: erro && 'O cadastro de Sindicatos e Convenções não pôde ser lido.' }
  // With chave off, the state of the union register and of the conventions is left out, so neither
  // a slow nor a failed reading of them can hold back the card.
  return { adicionaisDe, estado: chave ? estadoDasLeituras(sindicatos, biblioteca) : TUDO_LIDO }
}

function useVariaveisDoMes() {
  const { apuraveis, hoje } = usePainel()
  const lidas = useColecaoConferida('funcionarios')
  // The panel supplies only the ids, and the records themselves come from 'funcionarios'. While
  // apuraveis is undefined the set is empty, so nobody is selected.
  const fichas = useMemo(() => {
    const daqui = new Set(apuraveis?.map(({ id }) => id))
    return lidas.data.filter(({ id }) => daqui.has(id))
  }, [lidas.data, apuraveis])
  const riscos = useColecaoConferida('postos_risco')
  // Um mapa novo a cada batida faria apurar todo mundo outra vez.
  const riscoDoPosto = useMemo(() => mapaPorId(riscos.data), [riscos.data])
  // Only recurring entries are asked for, since these are the ones contarVariaveis adds to the
  // salary as monthly bonuses.
  const lancados = useColecaoConferida('lancamentos_previa', onde('recorrente', '==', true))
  const recorrentes = useMemo(() => porPessoa(lancados.data), [lancados.data])
  const baseLegal = useFonteDaBase()
  const { dados, estado } = useDadosDoMes()
  // The range opens on day 1 of the current month: a hoje of 2026-03-17 gives 2026-03-01 to
  // 2026-03-17.
  const { diarias, ...dasDiarias } = useDiarias({ de: `${hoje.slice(0, 7)}-01`, ate: hoje })
  const { adicionaisDe, estado: dasConvencoes } = useAdicionaisDoMes(dados)
  const lidos = estadoDasLeituras(estado, lidas, riscos, lancados, dasDiarias, dasConvencoes)
  const pronto = !lidos.erro && !lidos.carregando
  // Stays null until every reading has finished without error. Otherwise people would be counted
  // with missing risks or daily rates, and then again as each one arrived.
  const comDinheiro = useMemo(
    () => (pronto && dados ? { ...dados, riscos: riscoDoPosto, diarias, recorrentes, baseLegal, adicionaisDe } : null),
    [pronto, dados, riscoDoPosto, diarias, recorrentes, baseLegal, adicionaisDe],
  )
  const { contas, ...conta } = useContaDoMes(fichas, comDinheiro, contarVariaveis)
  // People for whom contarVariaveis returned null are dropped before the sum, so they do not
  // inflate semSalario or semHorario. Before there are any results the total is all zeros.
  const total = useMemo(() => somar((contas ?? []).filter(uma => uma !== null)), [contas])
  return { total, estado: estadoDasLeituras(lidos, conta) }
}

export function CartaoExtrasENoturno() {
  const { hoje, modo, estilo } = usePainel()
  const { total, estado } = useVariaveisDoMes()
  const icone = <Coins className="text-amber-500" />
  // Must come before the zero test below: during loading the total is also zero, and the card
  // would vanish instead of showing that it is still reading or has failed.
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo="Extras e noturno do mês" icone={icone} leitura={estado} />
  const { extraMin, noturnoMin, horasNoturnas, extraCentavos, noturnoCentavos, semSalario, semHorario } = total
  // The test is on minutes, not money, so a month whose hours all belong to people without a
  // salary still shows the card, with a value of zero.
  if (!extraMin && !noturnoMin) return null
  const dinheiro = formatarCentavos(extraCentavos + noturnoCentavos)
  const extra = `${duracaoEmHoras(extraMin)} de extra`
  const horas = formatarHorasDecimais(horasNoturnas)
  if (modo === 'tv')
    return (
      <CartaoDeIndicador
        valor={dinheiro}
        rotulo="extras e noturno acumulados no mês"
        apoio={`${extra} · ${horas} h noturnas de pagamento`}
        tom="atencao"
        estilo={estilo}
        icone={icone}
      />
    )
  // Each condition yields either false or a sentence, and the filter keeps the sentences. One that
  // remains turns the frame to 'atencao' and appears both in the footer and as its own line, where
  // its text also serves as the key.
  const avisos = [
    semSalario > 0 &&
      `${pluralizar(semSalario, 'ficha sem salário cadastrado ficou', 'fichas sem salário cadastrado ficaram')} fora do valor (as horas contam)`,
    semHorario > 0 && `${semHorario} sem horário na escala — a extra saiu contra o padrão de 8h e pode estar errada`,
  ].filter(aviso => aviso !== false)
  return (
    <MolduraDoCartao
      titulo="Extras e noturno do mês"
      icone={icone}
      tom={avisos.length ? 'atencao' : 'neutro'}
      rodape={[
        `competência ${mesBr(hoje.slice(0, 7))}, do dia 1 até hoje`,
        `${extra} (${formatarCentavos(extraCentavos)})`,
        `${horas} h de pagamento noturno (${formatarCentavos(noturnoCentavos)})`,
        'valor em curso, não é a folha fechada',
        ...avisos,
      ].join(' · ')}
      atalho={{ para: '/app/prefolha', texto: 'abrir a pré-folha' }}
    >
      <div>
        <p className="text-2xl font-semibold tabular-nums">
          <TextoDoTom tom="atencao">{dinheiro}</TextoDoTom>
        </p>
        <TextoApagado>acumulado da competência em curso</TextoApagado>
      </div>
      {avisos.map(aviso => (
        <LinhaDoCartao key={aviso} tom="atencao">
          {aviso}
        </LinhaDoCartao>
      ))}
    </MolduraDoCartao>
  )
}
