import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { desligadaAte, type FichaComSituacao } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { ehAprendiz } from '../vinculo'

/** CLT, art. 445, parágrafo único. O dia da admissão é o primeiro deles. */
const tetoDaExperiencia = 90

export type ProblemaDaExperiencia = 'dias-invalidos' | 'passou-de-90' | 'ja-venceu'

export interface SituacaoDaExperiencia {
  fimDoPrimeiroISO: Dia
  fimISO: Dia
  tetoLegalISO: Dia
  /** O primeiro prazo mais a prorrogação. */
  diasTotais: number
  podeProrrogar: boolean
  diasQueAindaCabem: number
  /** Negativos depois do fim. */
  diasRestantes: number
  problemas: ProblemaDaExperiencia[]
  frase: string
}

interface ContratoDeExperiencia {
  admissao: string | null | undefined
  dias: number | null | undefined
  prorrogacaoDias?: number | null | undefined
}

const inteiro = (valor: unknown): number => Math.trunc(Number(valor)) || 0

type Contas = Omit<SituacaoDaExperiencia, 'frase'> & { prorrogada: boolean }

function fraseDaExperiencia(contas: Contas): string {
  const { problemas, diasTotais, diasRestantes, diasQueAindaCabem, podeProrrogar, prorrogada } = contas
  const fim = diaBr(contas.fimISO)
  const tetoLegal = diaBr(contas.tetoLegalISO)
  if (problemas.includes('dias-invalidos'))
    return 'O contrato de experiência está sem o número de dias — sem ele o sistema não sabe quando ele acaba, e passar do prazo converte o vínculo em indeterminado.'
  if (problemas.includes('passou-de-90'))
    return `${diasTotais} dias no total passam do teto de ${tetoDaExperiencia} (CLT, art. 445 §único). Acima disso o contrato JÁ É por prazo indeterminado desde ${tetoLegal} — a saída passa a custar aviso prévio e multa de 40% do FGTS.`
  if (problemas.includes('ja-venceu'))
    return `O prazo acabou em ${fim} e a pessoa continua na casa: o contrato virou por PRAZO INDETERMINADO (CLT, art. 451). A saída agora custa aviso prévio, multa de 40% do FGTS e dá direito a seguro-desemprego.`
  if (podeProrrogar)
    return `Termina em ${fim} (faltam ${diasRestantes} dias). Ainda cabe UMA prorrogação de até ${diasQueAindaCabem} dias — a segunda converte o contrato (Súmula 188 do TST).`
  if (prorrogada)
    return `Já prorrogado uma vez; termina em ${fim} (faltam ${diasRestantes} dias). Não cabe outra prorrogação: decida entre efetivar e encerrar antes desta data.`
  return `Termina em ${fim} (faltam ${diasRestantes} dias). Decida entre efetivar e encerrar antes desta data — passar dela converte o contrato em indeterminado.`
}

/** Nulo quando a admissão não é um dia de verdade. */
export function situacaoDaExperiencia(contrato: ContratoDeExperiencia, hoje: Dia): SituacaoDaExperiencia | null {
  const admissao = (contrato.admissao ?? '').slice(0, 10)
  if (!ehDiaIso(admissao)) return null
  const dias = inteiro(contrato.dias)
  const prorrogacao = Math.max(0, inteiro(contrato.prorrogacaoDias))
  const primeiro = Math.max(1, dias)
  const diasTotais = primeiro + prorrogacao
  const fimISO = somarDias(admissao, diasTotais - 1)
  const diasRestantes = diasEntre(hoje, fimISO) ?? 0
  const diasQueAindaCabem = Math.max(0, tetoDaExperiencia - diasTotais)
  const problemas: ProblemaDaExperiencia[] = []
  if (dias <= 0) problemas.push('dias-invalidos')
  if (diasTotais > tetoDaExperiencia) problemas.push('passou-de-90')
  if (diasRestantes < 0) problemas.push('ja-venceu')
  const contas = {
    fimDoPrimeiroISO: somarDias(admissao, primeiro - 1),
    fimISO,
    tetoLegalISO: somarDias(admissao, tetoDaExperiencia - 1),
    diasTotais,
    podeProrrogar: prorrogacao === 0 && diasQueAindaCabem > 0 && diasRestantes >= 0,
    diasQueAindaCabem,
    diasRestantes,
    problemas,
  }
  return { ...contas, frase: fraseDaExperiencia({ ...contas, prorrogada: prorrogacao > 0 }) }
}

/**
 * A prorrogação já combinada só começa a valer depois do primeiro prazo: até lá, o contrato acaba no dia dele. Depois do teto da lei,
 * já não é de experiência.
 */
export const prazoEmVigor = (
  {
    fimDoPrimeiroISO,
    fimISO,
    tetoLegalISO,
  }: Pick<SituacaoDaExperiencia, 'fimDoPrimeiroISO' | 'fimISO' | 'tetoLegalISO'>,
  dia: Dia,
): Dia => [dia <= fimDoPrimeiroISO ? fimDoPrimeiroISO : fimISO, tetoLegalISO].sort()[0]!

export const ehContratoDeExperiencia = (vinculo: string | null | undefined): boolean =>
  (vinculo ?? '').toLowerCase().includes('experi')

type FichaComExperiencia = Pick<
  Funcionario,
  'id' | 'nome' | 'vinculo' | 'admissao' | 'experienciaDias' | 'experienciaProrrogacaoDias'
> &
  FichaComSituacao

/** A experiência de uma ficha; nula para os outros vínculos. */
export const experienciaDaFicha = (
  ficha: Omit<FichaComExperiencia, 'id' | 'nome'>,
  hoje: Dia,
): SituacaoDaExperiencia | null =>
  ehContratoDeExperiencia(ficha.vinculo)
    ? situacaoDaExperiencia(
        { admissao: ficha.admissao, dias: ficha.experienciaDias, prorrogacaoDias: ficha.experienciaProrrogacaoDias },
        hoje,
      )
    : null

/** O último dia do contrato que acaba por si, de experiência ou de aprendizagem; nulo, de quem não o tem na ficha. */
export function fimDoContratoATermo(
  ficha: Omit<FichaComExperiencia, 'id' | 'nome'> & Pick<Funcionario, 'esocial'>,
  dia: Dia,
): Dia | null {
  if (ehAprendiz(ficha)) return [ficha.esocial?.aprendiz?.fimDoContrato].find(ehDiaIso) ?? null
  const experiencia = experienciaDaFicha(ficha, dia)
  return experiencia && !experiencia.problemas.includes('dias-invalidos') ? prazoEmVigor(experiencia, dia) : null
}

/** O último dia do primeiro prazo, se passou sem que a ficha tivesse prorrogação. */
export function primeiroPrazoPerdido(
  ficha: Omit<FichaComExperiencia, 'id' | 'nome'> | null | undefined,
  dia: Dia,
): Dia | null {
  const experiencia = ficha && experienciaDaFicha(ficha, dia)
  if (!experiencia || Number(ficha.experienciaProrrogacaoDias) > 0) return null
  const { problemas, fimDoPrimeiroISO } = experiencia
  return !problemas.includes('dias-invalidos') && fimDoPrimeiroISO < dia ? fimDoPrimeiroISO : null
}

export interface ExperienciaAVencer {
  id: string
  nome: string
  fimISO: Dia
  diasRestantes: number
  podeProrrogar: boolean
}

/** As que acabam nos próximos dias e as que já acabaram, das pessoas que o filtro aceita. */
export function experienciasAVencer<F extends FichaComExperiencia>(
  funcionarios: readonly (F | null | undefined)[],
  hoje: Dia,
  dias = 15,
  filtro: (ficha: F) => boolean = () => true,
): ExperienciaAVencer[] {
  return funcionarios
    .flatMap(ficha => {
      const experiencia = ficha && filtro(ficha) ? experienciaDaFicha(ficha, hoje) : null
      if (!ficha || !experiencia || experiencia.diasRestantes > dias) return []
      // Com a saída marcada para o fim dela, já se decidiu.
      if (desligadaAte(ficha, prazoEmVigor(experiencia, hoje))) return []
      const { fimISO, diasRestantes, podeProrrogar } = experiencia
      return [{ id: ficha.id, nome: ficha.nome || 'sem nome', fimISO, diasRestantes, podeProrrogar }]
    })
    .sort((a, b) => a.diasRestantes - b.diasRestantes || compararTexto(a.nome, b.nome))
}
