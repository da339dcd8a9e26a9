import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasDoMes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { presencaDoTurno } from '@/escalas/agenda/turno'
import { foiRecusado, lancadoComoDiaria } from '@/escalas/extras/extraDoTurno'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { type RiscoComNome, type RiscoEmVigor, riscoDoPostoNaCompetencia } from '@/escalas/postos/riscoDoPosto'
import { linhasDoCargo } from '@/escalas/postos/riscoVendido'
import type { Turno } from '@/escalas/tipos'
import type { FichaComRisco } from '../adicionais/adicionaisDeRisco'
import { type AdicionaisDaFicha, adicionaisDaFicha } from '../adicionais/remuneracaoContratual'
import type { ContextoDaFolha } from '../calculo/contexto'
import { lugarDaPessoa, type PessoaDaPrevia, riscoDoPostoDela } from '../calculo/pessoaDaPrevia'
import { adicionalDeRiscoLancado, adicionalDeRiscoNaConta } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { AVOS_DO_MES } from '../salario/avosDoMes'
import type { Conferencias } from './conferencias/conferencia'

// O que alguém lançaria à mão por um dia: há quem divida o mês por 30, e quem o divida pelos dias que tem.
const aoMenosPorDia = (mensalCentavos: number): number => Math.floor(mensalCentavos / 31)
const quandoMuitoPorDia = (mensalCentavos: number): number => Math.ceil(mensalCentavos / 28)

/** O adicional vendido com o posto, de quem não o tem na ficha: recebe-o por outro posto em que também está, ou por um lançamento. */
export function recebeOQueSeVendeu(contexto: ContextoDaFolha, { func, postoId, r }: PessoaDaPrevia): boolean {
  const { competencia, postos, config, baseLegal } = contexto
  const dia = ultimoDiaDoMes(competencia)
  const ficha = fichaNaData(func, dia)
  const mensal = (risco: RiscoComNome | null) => adicionaisDaFicha(ficha, config, risco, dia, baseLegal).total
  // O que se pagou no mês pode ser só o do posto de onde veio.
  if (adicionalDeRiscoNaConta(r) && mensal(riscoDoPostoDela(contexto, func)(dia))) return true
  const lancado = adicionalDeRiscoLancado(r)
  if (!lancado) return false
  const { postoNoDia } = lugarDaPessoa(contexto, func)
  const nele = postoNoDia ? diasDoMes(competencia).filter(data => postoNoDia(data) === postoId).length : r.avosPagos
  return linhasDoCargo(postos.get(postoId ?? '')?.previstos ?? [], ficha.cargo).every(linha => {
    const vendido = { insalubridadePct: linha.insalubridadePct, adicionalPericulosidade: linha.periculosidade }
    return lancado >= aoMenosPorDia(mensal(vendido)) * Math.min(nele, r.avosPagos)
  })
}

interface DiaNoutroPosto {
  data: Dia
  postoId: string
  /** O que o adicional desse posto dá a mais por mês. */
  falta: number
}

function leitorDosAdicionais(contexto: ContextoDaFolha) {
  const { config, riscos, baseLegal, competencia } = contexto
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
    const dela = (dia: Dia) =>
      adicionais(fichaNaData(func, dia), riscoDoPostoNaCompetencia(riscoDela(dia), dia), dia).total
    return {
      /** Nada, se o adicional dela não é menor que o do posto onde esteve. */
      noutroPosto: ({ data, postoId }: Turno): DiaNoutroPosto[] => {
        const ficha = fichaNaData(func, data)
        const risco = riscoDoPostoNaCompetencia(riscos.get(postoId), data)
        // A insalubridade da ficha é a do trabalho de sempre, e não a de onde se esteve uns dias.
        const insalubridadePct = risco?.insalubridadePct || ficha.insalubridadePct
        const deLa = adicionais({ ...ficha, insalubridadePct }, risco, data)
        const falta = deLa.total - dela(data)
        // Sem a base da insalubridade, ela é devida e não se sabe quanto.
        return falta > 0 || (deLa.semBase && !dela(data)) ? [{ data, postoId, falta }] : []
      },
      /** O que se lançaria à mão pelos dias em que a conta não paga adicional nenhum, a quem o recebe no resto do mês. */
      nosDiasSemNenhum({ avosPagos, ...r }: ResultadoDaFolha): number {
        const [menor = 0, maior = 0] = [`${competencia}-01`, ultimoDiaDoMes(competencia)]
          .map(dela)
          .sort((a, b) => a - b)
        const comEle = (AVOS_DO_MES * adicionalDeRiscoNaConta(r)) / maior
        return menor ? 0 : quandoMuitoPorDia(maior) * Math.max(0, avosPagos - comEle)
      },
    }
  }
}

/** Num dia só se deve um adicional, ainda que se passe por vários postos: o que mais dá. */
const umPorDia = (dias: readonly DiaNoutroPosto[]): DiaNoutroPosto[] =>
  [...agruparPor(dias, ({ data }) => data).values()].map(doDia =>
    doDia.reduce((maior, outro) => (outro.falta > maior.falta ? outro : maior)),
  )

/**
 * O adicional é o do posto da pessoa: a quem se remaneja, ou cobre outro por semanas, só o DP sabe se lhe é devido o desse. E o que ele
 * lança à mão soma-se sempre ao da conta: marcado depois na ficha ou no posto, sairia duas vezes.
 */
export const doAdicionalDeRisco: Conferencias = (contexto, { pessoas, saidas }) => {
  const { coberturas, riscos, postos, zeradas, competencia } = contexto
  // A cobertura marcada fica na agenda de quem entretanto adoeceu, se afastou ou saiu.
  const veio = ({ func, apuracao, diaDaSaida }: PessoaDaPrevia, dia: Dia): boolean =>
    dia <= (diaDaSaida ?? dia) &&
    !periodoNaData(zeradas.get(func.id), dia) &&
    !apuracao.diasDeFalta.includes(dia) &&
    !apuracao.diasAbonados.includes(dia)
  const comRisco = coberturas.filter(turno => {
    if (!turno.data.startsWith(competencia)) return false
    const risco = riscoDoPostoNaCompetencia(riscos.get(turno.postoId), turno.data)
    const concede = !!risco?.insalubridadePct || !!risco?.adicionalPericulosidade
    const faltou = foiRecusado(turno) || presencaDoTurno(turno) === 'nao-apareceu'
    return concede && !faltou && !lancadoComoDiaria(turno)
  })
  const deCada = agruparPor(comRisco, ({ funcionarioId }) => funcionarioId)
  const adicionaisDe = leitorDosAdicionais(contexto)
  function diasNoutroPosto(pessoa: PessoaDaPrevia): DiaNoutroPosto[] {
    const turnos = deCada.get(pessoa.func.id)?.filter(({ data }) => veio(pessoa, data))
    return turnos?.length ? umPorDia(turnos.flatMap(adicionaisDe(pessoa.func).noutroPosto)) : []
  }
  const porPagar: string[] = []
  const emDobro: string[] = []
  for (const pessoa of [...pessoas, ...saidas]) {
    const { func, r, adicionalMudouNoMes } = pessoa
    const naConta = adicionalDeRiscoNaConta(r)
    const dias = diasNoutroPosto(pessoa)
    if (!naConta && !dias.length) continue
    const lancado = adicionalDeRiscoLancado(r)
    if (dias.length && (!lancado || lancado < somaDe(dias, ({ falta }) => aoMenosPorDia(falta)))) {
      const ondeEsteve = [...agruparPor(dias, ({ postoId }) => postoId)].map(
        ([postoId, { length }]) =>
          `${pluralizar(length, 'dia', 'dias')} em ${postos.get(postoId)?.nome ?? 'outro posto'}`,
      )
      const jaLancado = lancado ? `; já se lançaram ${formatarCentavos(lancado)}` : ''
      porPagar.push(`${func.nome}: ${emLista(ondeEsteve)}${jaLancado}`)
    } else if (naConta && lancado) {
      const porForaDaConta =
        somaDe(dias, ({ falta }) => quandoMuitoPorDia(falta)) +
        (adicionalMudouNoMes ? adicionaisDe(func).nosDiasSemNenhum(r) : 0)
      if (lancado > porForaDaConta)
        emDobro.push(`${func.nome}: ${formatarCentavos(naConta)} na conta e ${formatarCentavos(lancado)} à mão`)
    }
  }
  const noutro =
    'uns dias num posto com adicional de risco, e sem ele na conta, ou com um menor: se é devido, lance à mão o que falta, com "adicional de risco" no motivo'
  return [
    {
      nivel: 'ressalva',
      chave: 'risco-noutro-posto',
      casos: porPagar,
      oQue: [`pessoa escalada ${noutro}`, `pessoas escaladas ${noutro}`],
    },
    {
      nivel: 'ressalva',
      chave: 'risco-em-dobro',
      casos: emDobro,
      oQue: 'com o adicional de risco na conta e também lançado à mão: se for o mesmo, cancele o lançamento, ou sai duas vezes',
    },
  ]
}
