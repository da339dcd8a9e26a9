import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { normalizarChave } from '@/data/chaves/catalogo'
import { paraComparar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCpf } from '@/data/texto/documento'
import { CONTA_BANCARIA } from '../camposDaFicha'
import { fichaParaManter, normalizarNome } from '../importacao/faxinaCadastro'
import { dataDaSaida, estaAtiva, situacaoNaData } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { ehEmpregado } from '../vinculo'
import type { CampoDeIdentidade } from './identidade'
import { comecouAntes, mesmoEmprego } from './mesmoEmprego'

const cpfDe = ({ cpf }: Funcionario) => normalizarChave('documento', cpf)

/** Outra ficha que parece da mesma pessoa: pelo CPF, ou pelo nome quando uma das duas não tem CPF. */
export function fichaParecida(ficha: Funcionario, fichas: readonly Funcionario[]): Funcionario | undefined {
  const cpf = cpfDe(ficha)
  const nome = normalizarNome(ficha.nome)
  const outras = fichas.filter(({ id }) => id !== ficha.id)
  const doCpf = outras.filter(outra => cpf && cpfDe(outra) === cpf)
  const parecidas = doCpf.length
    ? doCpf
    : outras.filter(outra => (!cpf || !cpfDe(outra)) && normalizarNome(outra.nome) === nome)
  return parecidas.length ? fichaParaManter(parecidas) : undefined
}

/** O que faz pensar que são duas pessoas. */
export function diferencasDePessoa(a: Funcionario, b: Funcionario): string[] {
  const cpfA = cpfDe(a)
  const cpfB = cpfDe(b)
  return [
    ...(cpfA && cpfB && cpfA !== cpfB ? ['os CPFs são diferentes'] : []),
    ...(a.dataNasc && b.dataNasc && a.dataNasc !== b.dataNasc ? ['as datas de nascimento são diferentes'] : []),
    ...(normalizarNome(a.nome) === normalizarNome(b.nome) ? [] : ['os nomes são diferentes']),
  ]
}

/** O último dia do emprego que a ficha que sai guardava e a que fica, de uma admissão mais nova, não vai guardar; nulo, se não há. */
export function empregoQueSePerde(sai: Funcionario, fica: Funcionario): Dia | null {
  const saida = dataDaSaida(sai)
  return saida && sai.admissao && fica.admissao && saida < fica.admissao && ehEmpregado(sai) ? saida : null
}

/**
 * O último dia que a ficha que sai diz do emprego que a outra, ainda aberta, passa a ter; nulo, se não há. Não vai com ele: pode ser só
 * a repetida que se fechou.
 */
export function saidaQueSePerde(sai: Funcionario, fica: Funcionario): Dia | null {
  const perde = !!sai.admissao && mesmoEmprego(sai, fica) && estaAtiva(fica) && !dataDaSaida(fica)
  return perde ? dataDaSaida(sai) : null
}

const contaDe = (ficha: Funcionario) =>
  paraComparar(CONTA_BANCARIA.map(campo => ficha[campo as keyof Funcionario] ?? '').join(' '))

/** A ficha que se propõe manter, em vez da outra: a de quem está na empresa, e do mesmo emprego, a da primeira admissão. */
export const deveFicar = (ficha: Funcionario, outra: Funcionario): boolean =>
  estaAtiva(ficha) === estaAtiva(outra) ? comecouAntes(ficha, outra) : estaAtiva(ficha)

/** O que as duas fichas do mesmo emprego dizem de modo diferente do que se paga à pessoa, e onde: vale o da que fica. */
export function pagamentoQueSePerde(sai: Funcionario, fica: Funcionario): string[] {
  if (!mesmoEmprego(sai, fica)) return []
  const [dela, daqui] = [sai.salarioCentavos, fica.salarioCentavos]
  const [contaDela, contaDaqui] = [contaDe(sai), contaDe(fica)]
  return [
    comecouAntes(sai, fica)
      ? `a admissão de ${diaBr(sai.admissao)} (continua a de ${diaBr(fica.admissao)}: por ela se contam as férias, o 13º e a rescisão)`
      : '',
    dela && daqui && dela !== daqui
      ? `o salário de ${formatarCentavos(dela)} (continua o de ${formatarCentavos(daqui)})`
      : '',
    contaDela && contaDaqui && contaDela !== contaDaqui ? 'a conta bancária' : '',
  ].filter(Boolean)
}

const MOSTRAR: Partial<Record<CampoDeIdentidade, (valor: string) => string>> = {
  cpf: formatarCpf,
  dataNasc: diaBr,
  cnvValidade: diaBr,
  fotoUrl: () => 'tem',
}

export const valorNaComparacao = (ficha: Funcionario, campo: CampoDeIdentidade): string => {
  const valor = ficha[campo]
  return valor ? (MOSTRAR[campo]?.(valor) ?? valor) : ''
}

/** O que diferencia duas fichas de mesmo nome. */
export const resumoDaFicha = (ficha: Funcionario, hoje: Dia): string =>
  [
    ficha.matricula && `Matrícula ${ficha.matricula}`,
    ficha.cargo,
    ficha.admissao && `desde ${diaBr(ficha.admissao)}`,
    situacaoNaData(ficha, hoje),
  ]
    .filter(Boolean)
    .join(' · ')
