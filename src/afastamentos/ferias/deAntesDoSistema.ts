import {
  CANCELADA,
  diasDeDireitoPorFaltas,
  inicioDoAquisitivo,
  type PeriodoAquisitivo,
  periodoAquisitivo,
} from '@/cadastro/prazos/periodosDasFerias'
import { fimDoContratoAnterior } from '@/cadastro/readmissao'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import type { Ferias } from '../tipos'

export const UM_ANO_DE_FERIAS = 30

/** O que a ficha diz das férias que a pessoa tirou antes de estar aqui. */
export type FeriasEmAberto = Pick<Funcionario, 'feriasEmAbertoDesde' | 'diasDeFeriasEmAberto'>

export type QuemTiraFerias = FeriasEmAberto & Pick<Funcionario, 'admissao' | 'pontoDesde' | 'criadoEm'>

/** Conta com as outras da pessoa em `saldosDosAquisitivos` e em `feriasVencidas`. */
export type FeriasDeAntes = Pick<
  Ferias,
  'aquisitivoDe' | 'aquisitivoAte' | 'inicio' | 'status' | 'diasGozados' | 'diasAbono'
>

const tiradas = ({ inicioISO, fimISO }: PeriodoAquisitivo, diasGozados: number): FeriasDeAntes => ({
  aquisitivoDe: inicioISO,
  aquisitivoAte: fimISO,
  inicio: inicioISO,
  status: 'Paga',
  diasGozados,
  diasAbono: 0,
})

function anosAte(admissao: Dia | undefined, serve: (ano: PeriodoAquisitivo) => boolean): PeriodoAquisitivo[] {
  const anos: PeriodoAquisitivo[] = []
  for (let ano = periodoAquisitivo(admissao, 0); ano && serve(ano); ano = periodoAquisitivo(admissao, anos.length))
    anos.push(ano)
  return anos
}

interface DeAntes {
  /** O que já se acertou, como férias tiradas. */
  acertadas: FeriasDeAntes[]
  /** Os anos de que ninguém disse nada, como se fossem tirados inteiros. */
  semResposta: FeriasDeAntes[]
}

type FeriasDaPessoa = Pick<Ferias, 'inicio' | 'status' | 'diasGozados' | 'diasAbono'> &
  Partial<Pick<Ferias, 'aquisitivoDe'>>

/** O que houve com as férias de cada ano antes de a pessoa estar neste sistema. */
export function feriasDeAntesDoSistema(
  ficha: QuemTiraFerias,
  registros: readonly FeriasDaPessoa[],
  datasDeFalta: readonly Dia[] = [],
): DeAntes {
  const { admissao, feriasEmAbertoDesde, diasDeFeriasEmAberto } = ficha
  const chegada = pontoDesdeDaPessoa(ficha) ?? ''
  const doAno = ({ inicioISO }: PeriodoAquisitivo) =>
    registros.filter(
      ({ status, aquisitivoDe }) => status !== CANCELADA && inicioDoAquisitivo(admissao, aquisitivoDe) === inicioISO,
    )
  const emAbertoDesde = inicioDoAquisitivo(admissao, feriasEmAbertoDesde)
  if (!emAbertoDesde) {
    const caladas = anosAte(admissao, ({ fimISO }) => fimISO < chegada).filter(ano => !doAno(ano).length)
    return { acertadas: [], semResposta: caladas.map(ano => tiradas(ano, UM_ANO_DE_FERIAS)) }
  }

  // As férias de antes que também se lançaram aqui são das mesmas que a ficha já dá por tiradas.
  const alemDas = (ano: PeriodoAquisitivo, dias: number, lancadas: readonly FeriasDaPessoa[]) => {
    const faltam = dias - somaDe(lancadas, ({ diasGozados, diasAbono }) => diasGozados + diasAbono)
    return faltam > 0 ? [tiradas(ano, faltam)] : []
  }
  const fechados = anosAte(admissao, ({ inicioISO }) => inicioISO < emAbertoDesde)
  const acertadas = fechados.flatMap(ano => alemDas(ano, UM_ANO_DE_FERIAS, doAno(ano)))
  const aberto = periodoAquisitivo(admissao, fechados.length)
  if (aberto && diasDeFeriasEmAberto) {
    // As faltas de então já estavam na conta de quem disse os dias; as que vierem depois ainda os tiram.
    const deEntao = datasDeFalta.filter(dia => dia >= aberto.inicioISO && dia <= aberto.fimISO && dia < chegada)
    const jaTirados = diasDeDireitoPorFaltas(deEntao.length) - diasDeFeriasEmAberto
    const lancadas = doAno(aberto).filter(({ inicio }) => inicio < chegada)
    acertadas.push(...alemDas(aberto, jaTirados, lancadas))
  }
  return { acertadas, semResposta: [] }
}

/** Para quem cobra as férias que faltam: das que ninguém disse se foram tiradas, não se cobra nenhuma. */
export function comAsDeAntes<F extends FeriasDaPessoa>(
  ficha: QuemTiraFerias,
  registros: readonly F[],
): (F | FeriasDeAntes)[] {
  const { acertadas, semResposta } = feriasDeAntesDoSistema(ficha, registros)
  return [...registros, ...acertadas, ...semResposta]
}

export const naoSeSabeDasDeAntes = (ficha: QuemTiraFerias): string =>
  `Não se sabe que férias a pessoa tirou antes de ${diaBr(pontoDesdeDaPessoa(ficha))}: diga-o primeiro na aba Férias da ficha.`

export const fraseDeQuemNaoSeSabe = (quantas: number): string =>
  `De ${pluralizar(quantas, 'pessoa', 'pessoas')} não se sabe que férias ${quantas === 1 ? 'tirou' : 'tiraram'} antes deste sistema: importe a planilha com "Férias em aberto desde".`

/**
 * Como a ficha guarda o que se disse: o começo de um ano de trabalho que já começou, e os dias dele. Nulo, quando o dia não é de
 * um ano deste contrato.
 */
export function feriasEmAberto(
  ficha: QuemTiraFerias & Pick<Funcionario, 'contratosAnteriores'>,
  { desde, dias }: { desde: Dia; dias: number | null },
  hoje: Dia,
): Required<FeriasEmAberto> | null {
  const { admissao } = ficha
  if (desde <= fimDoContratoAnterior(ficha)) return null
  const dito = inicioDoAquisitivo(admissao, desde)
  const umAno = (meses: number) => inicioDoAquisitivo(admissao, somarMeses(dito, meses))
  const comecou = dito > hoje ? umAno(-12) : dito
  // Sem dias por tirar num ano que tinha acabado na chegada, o que está em aberto é o seguinte. Das de um ano que acabou depois,
  // dizem as que se lançaram aqui: a planilha de então, importada outra vez, não as dá por tiradas.
  const seguinte = dias === 0 && umAno(12) <= (pontoDesdeDaPessoa(ficha) ?? hoje)
  const inicio = seguinte ? umAno(12) : comecou
  return inicio && inicio <= hoje
    ? { feriasEmAbertoDesde: inicio, diasDeFeriasEmAberto: dias && !seguinte ? dias : UM_ANO_DE_FERIAS }
    : null
}
