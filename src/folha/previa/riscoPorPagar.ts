import type { Funcionario } from '@/cadastro/tipos'
import { criarMemoria } from '@/convencoes/regua/reguaDaPessoa'
import { type Dia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { presencaDoTurno } from '@/escalas/agenda/turno'
import { foiRecusado, lancadoComoDiaria } from '@/escalas/extras/extraDoTurno'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { linhasDoCargo } from '@/escalas/postos/riscoVendido'
import type { Turno } from '@/escalas/tipos'
import type { FichaComRisco } from '../adicionais/adicionaisDeRisco'
import { type AdicionaisDaFicha, adicionaisDaFicha } from '../adicionais/remuneracaoContratual'
import { type RiscoEmVigor, riscoDoPostoNaCompetencia } from '../adicionais/riscoDoPosto'
import type { MesCalculado } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import { type PessoaDaPrevia, riscoDoPostoDela } from '../calculo/pessoaDaPrevia'
import { adicionalDeRiscoLancado } from '../calculo/resultado'
import { fichaNaData } from '../contrato/vigenciaContratual'
import { type AchadoDoCheckup, achado } from './checkupDaFolha'

/** O menos que alguém lançaria à mão: há quem divida o mês por 30, e quem o divida pelos dias que tem. */
const porDia = (mensalCentavos: number): number => Math.floor(mensalCentavos / 31)

/** O adicional vendido com o posto, de quem não o tem na ficha e o recebe por um lançamento. */
export function lancouOQueSeVendeu(
  { competencia, postos, config, baseLegal }: ContextoDaFolha,
  { func, postoId, r }: PessoaDaPrevia,
): boolean {
  const lancado = adicionalDeRiscoLancado(r)
  if (!lancado) return false
  const dia = ultimoDiaDoMes(competencia)
  const ficha = fichaNaData(func, dia)
  return linhasDoCargo(postos.get(postoId ?? '')?.previstos ?? [], ficha.cargo).every(linha => {
    const vendido = { insalubridadePct: linha.insalubridadePct, adicionalPericulosidade: linha.periculosidade }
    return lancado >= porDia(adicionaisDaFicha(ficha, config, vendido, dia, baseLegal).total) * r.avosPagos
  })
}

/** Quanto o adicional do posto onde a pessoa esteve dá a mais por mês; nulo, se o dela não é menor. */
function leitorDoQueFalta(contexto: ContextoDaFolha) {
  const { config, riscos, baseLegal } = contexto
  // Milhares de pessoas têm o mesmo salário, e os postos, os mesmos dois ou três adicionais.
  const lembrar = criarMemoria<AdicionaisDaFicha>()
  function adicionais(ficha: FichaComRisco, risco: RiscoEmVigor | null, dia: Dia) {
    const { salarioCentavos, cargo, opcaoAdicional, insalubridadePct, adicionalPericulosidade } = ficha
    const naFicha = [salarioCentavos, cargo, opcaoAdicional, insalubridadePct, adicionalPericulosidade]
    const noPosto = [risco?.insalubridadePct, risco?.adicionalPericulosidade]
    return lembrar([dia, ...naFicha, ...noPosto].join('\n'), () =>
      adicionaisDaFicha(ficha, config, risco, dia, baseLegal),
    )
  }
  return (func: Funcionario) => {
    const riscoDela = riscoDoPostoDela(contexto, func)
    return ({ data, postoId }: Turno): number | null => {
      const ficha = fichaNaData(func, data)
      const risco = riscoDoPostoNaCompetencia(riscos.get(postoId), data)
      // A insalubridade da ficha é a do trabalho de sempre, e não a de onde se esteve uns dias.
      const insalubridadePct = risco?.insalubridadePct || ficha.insalubridadePct
      const dela = adicionais(ficha, riscoDoPostoNaCompetencia(riscoDela(data), data), data)
      const deLa = adicionais({ ...ficha, insalubridadePct }, risco, data)
      // Sem a base da insalubridade, ela é devida e não se sabe quanto.
      return deLa.total > dela.total || (deLa.semBase && !dela.total) ? deLa.total - dela.total : null
    }
  }
}

/** O adicional é o do posto da pessoa: a quem se remaneja, ou cobre outro por semanas, só o DP sabe se lhe é devido o desse. */
export function achadosDoRiscoNoutroPosto(
  contexto: ContextoDaFolha,
  { pessoas, saidas }: MesCalculado,
): AchadoDoCheckup[] {
  const { coberturas, riscos, postos, zeradas, competencia } = contexto
  // A cobertura marcada fica na agenda de quem entretanto adoeceu, se afastou ou saiu.
  const veio = ({ func, apuracao, diaDaSaida }: PessoaDaPrevia, dia: Dia): boolean =>
    dia <= (diaDaSaida ?? dia) &&
    !periodoNaData(zeradas.get(func.id), dia) &&
    !apuracao.diasDeFalta.includes(dia) &&
    !apuracao.diasSemTrabalho.some(({ data, status }) => data === dia && status !== 'folga')
  const comRisco = coberturas.filter(turno => {
    const risco = riscoDoPostoNaCompetencia(riscos.get(turno.postoId), turno.data)
    const concede = !!risco?.insalubridadePct || !!risco?.adicionalPericulosidade
    const faltou = foiRecusado(turno) || presencaDoTurno(turno) === 'nao-apareceu'
    return concede && turno.data.startsWith(competencia) && !faltou && !lancadoComoDiaria(turno)
  })
  const deCada = agruparPor(comRisco, ({ funcionarioId }) => funcionarioId)
  const faltaA = leitorDoQueFalta(contexto)
  const porPagar = [...pessoas, ...saidas].flatMap(pessoa => {
    const { func, r } = pessoa
    const turnos = deCada.get(func.id)?.filter(({ data }) => veio(pessoa, data))
    if (!turnos?.length) return []
    const faltaEm = faltaA(func)
    const dias = turnos.flatMap(turno => {
      const falta = faltaEm(turno)
      return falta === null ? [] : { postoId: turno.postoId, falta }
    })
    const lancado = adicionalDeRiscoLancado(r)
    if (!dias.length || (lancado && lancado >= somaDe(dias, ({ falta }) => porDia(falta)))) return []
    const ondeEsteve = [...agruparPor(dias, ({ postoId }) => postoId)].map(
      ([postoId, { length }]) =>
        `${pluralizar(length, 'dia', 'dias')} em ${postos.get(postoId)?.nome ?? 'outro posto'}`,
    )
    return `${func.nome}: ${emLista(ondeEsteve)}${lancado ? `; já se lançaram ${formatarCentavos(lancado)}` : ''}`
  })
  const noutro =
    'uns dias num posto com adicional de risco, e sem ele na conta, ou com um menor: se é devido, lance à mão o que falta, com "adicional de risco" no motivo'
  return achado('ressalva', 'risco-noutro-posto', porPagar, `pessoa escalada ${noutro}`, `pessoas escaladas ${noutro}`)
}
