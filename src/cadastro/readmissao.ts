import { type Dia, ehDiaIso, proximaCompetencia, somarMeses } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { normalizarNomeDeCargo } from './cargos/nomeDeCargo'
import { ehContratoDeExperiencia } from './prazos/experiencia'
import { dataDaSaida, estaAtiva } from './situacaoDaPessoa'
import type { Funcionario } from './tipos'
import { ehEmpregado, ehFreelancer, vinculoPadrao } from './vinculo'

export interface ContratoNovo {
  admissao: Dia
  matricula: string
  cargo: string
  salarioCentavos: number
  /** Sem ele, o de `vinculoDeQuemVolta`. */
  vinculo?: string
}

/** A folha, o 13º e as guias do mês são de um contrato só: o novo começa no mês seguinte ao da saída. */
export const primeiraReadmissao = (saida: Dia): Dia => `${proximaCompetencia(saida.slice(0, 7))}-01`

export const MATRICULA_QUE_ACABOU = 'Esta matrícula é de um contrato que acabou. A readmissão pede uma matrícula nova.'

type Numeros = { matricula?: string; matriculaNoEsocial?: string }

/** O governo não aceita o contrato novo com o número do que acabou. */
export const usaMatriculaDe = (contratos: readonly Numeros[] | undefined, numero: string | undefined): boolean =>
  !!numero?.trim() &&
  !!contratos?.some(({ matricula, matriculaNoEsocial }) =>
    [matricula, matriculaNoEsocial].some(usada => usada?.trim() === numero.trim()),
  )

/** O da ficha; quem saiu de trabalhar por diária volta contratado. */
export const vinculoDeQuemVolta = (ficha: Funcionario): string | undefined =>
  ehFreelancer(ficha) ? vinculoPadrao : ficha.vinculo

/** A periculosidade e a insalubridade são da função: quem volta noutra não as traz; de vigilante a vigilante líder, sim. */
export function passamOsAdicionais(antes: string | undefined, depois: string): boolean {
  const cargos = [antes, depois].map(normalizarNomeDeCargo)
  return cargos[0] === cargos[1] || cargos.every(cargo => cargo.startsWith('vigilante'))
}

/** CLT, art. 452. */
const MESES_DEPOIS_DO_PRAZO_CERTO = 6

/** Na mesma empresa, o contrato que segue de perto uma experiência já não tem prazo. */
export const seguePertoDaExperiencia = (
  ficha: Funcionario,
  { admissao, empresaId }: { admissao: Dia; empresaId: string },
): boolean =>
  ehContratoDeExperiencia(ficha.vinculo) &&
  (ficha.empresaId ?? '') === empresaId &&
  ehDiaIso(admissao) &&
  admissao < somarMeses(dataDaSaida(ficha) ?? admissao, MESES_DEPOIS_DO_PRAZO_CERTO)

export function errosDaReadmissao(
  ficha: Funcionario,
  { admissao, matricula, salarioCentavos, vinculo = vinculoDeQuemVolta(ficha) }: ContratoNovo,
) {
  const volta = { ...ficha, vinculo }
  const saida = dataDaSaida(ficha) ?? ''
  const primeira = primeiraReadmissao(saida)
  const { contratosAnteriores = [], esocial } = ficha
  const oQueAcabou = { matricula: ficha.matricula, matriculaNoEsocial: esocial?.matriculaNoEsocial }
  return {
    admissao:
      (!ehDiaIso(admissao) && 'Informe o dia da nova admissão.') ||
      (admissao < primeira &&
        `A pessoa saiu em ${diaBr(saida)}, e cada mês é de um contrato só: a nova admissão é de ${diaBr(primeira)} em diante.`),
    matricula:
      (!matricula.trim() && !ehFreelancer(volta) && 'Informe a matrícula nova.') ||
      (usaMatriculaDe([oQueAcabou, ...contratosAnteriores], matricula) && MATRICULA_QUE_ACABOU),
    salario: ehEmpregado(volta) && !(salarioCentavos > 0) && 'Informe o salário do novo contrato.',
  }
}

export const podeSerReadmitida = (ficha: Funcionario, hoje: Dia): boolean =>
  !ficha.contratacaoCancelada && !estaAtiva(ficha) && !!ficha.admissao && (dataDaSaida(ficha) ?? hoje) < hoje

/** O último dia do contrato anterior; vazio, de quem só teve um. O que se pagou até ele acabou no acerto dele. */
export const fimDoContratoAnterior = ({
  admissao = '',
  contratosAnteriores = [],
}: Pick<Funcionario, 'admissao' | 'contratosAnteriores'>): Dia =>
  contratosAnteriores.findLast(anterior => anterior.admissao < admissao)?.desligamentoEm ?? ''

export const ADMISSAO_ANTES_DA_SAIDA = 'A admissão não pode voltar ao mês em que o contrato anterior acabou.'

/** A admissão corrigida também não volta ao mês em que o contrato anterior acabou. */
export function admissaoDepoisDoAnterior({
  admissao,
  contratosAnteriores,
}: Pick<Funcionario, 'admissao' | 'contratosAnteriores'>): boolean {
  const anterior = contratosAnteriores?.at(-1)
  return !anterior || (admissao ?? '') >= primeiraReadmissao(anterior.desligamentoEm)
}
