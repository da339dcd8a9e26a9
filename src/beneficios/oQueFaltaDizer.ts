import { estaAtivaEm, type FichaComSituacao } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, vinculoPj } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { type ComPassado, tudoOQueValeu } from '@/data/passado/passado'
import { riscoDoPostoNaCompetencia } from '@/escalas/postos/riscoDoPosto'
import { linhasDoCargo, recebeRisco, riscosPorMarcar, vendidaComRisco } from '@/escalas/postos/riscoVendido'
import type { Posto, RiscoDoPosto } from '@/escalas/tipos'
import { linhaDoPostoNaData } from './perfis/perfilDoPosto'
import { idDoPerfilNaCompetencia, nomeDoPerfil } from './perfis/perfis'
import type { PerfilBeneficio } from './tipos'

export type OQueFalta =
  | { falta: 'vales'; frase: string }
  /** `adicional` é o que se vendeu: "periculosidade", "insalubridade de 20%". */
  | { falta: 'risco'; adicional: string; frase: string }
  | { falta: 'perfil'; perfil: PerfilBeneficio; frase: string }

export type FichaQueSePergunta = FichaComSituacao &
  ComPassado &
  Pick<
    Funcionario,
    | 'vinculo'
    | 'tipoJornada'
    | 'cargo'
    | 'usaVT'
    | 'usaVR'
    | 'usaVA'
    | 'insalubridadePct'
    | 'adicionalPericulosidade'
    | 'perfilBeneficioId'
    | 'perfisAnteriores'
  >

interface OndeTrabalha {
  posto?: Posto | null
  /** O que se guardou em `postos_risco`. Sem o ter lido, o risco não se pergunta; nulo é o posto que nada diz. */
  risco?: Partial<RiscoDoPosto> | null
  perfis?: readonly PerfilBeneficio[]
}

const MARCAS_DOS_VALES = ['usaVT', 'usaVR', 'usaVA'] as const

/** Uma resposta basta, ainda que só valha de outro mês em diante. */
export const disseDosVales = (ficha: FichaQueSePergunta): boolean =>
  MARCAS_DOS_VALES.some(marca => typeof ficha[marca] === 'boolean') ||
  MARCAS_DOS_VALES.some(marca => tudoOQueValeu(ficha, marca).some(valor => typeof valor === 'boolean'))

function riscoQueFalta(ficha: FichaQueSePergunta, { posto, risco }: OndeTrabalha, dia: Dia): OQueFalta[] {
  const vendidas = posto?.previstos?.filter(vendidaComRisco)
  if (risco === undefined || !vendidas?.length) return []
  const doPosto = riscoDoPostoNaCompetencia(risco, dia) ?? {}
  if (recebeRisco(ficha, doPosto)) return []
  return riscosPorMarcar(linhasDoCargo(vendidas, ficha.cargo), doPosto, [ficha]).map(um => ({ falta: 'risco', ...um }))
}

function perfilQueFalta(ficha: FichaQueSePergunta, { posto, perfis = [] }: OndeTrabalha, dia: Dia): OQueFalta[] {
  if (!posto?.perfisDeBeneficio?.length) return []
  const perfil = linhaDoPostoNaData(perfis, posto, ficha.cargo, dia)?.perfil
  if (!perfil || perfil.id === idDoPerfilNaCompetencia(ficha, dia.slice(0, 7))) return []
  return [{ falta: 'perfil', perfil, frase: `O posto pede o perfil "${nomeDoPerfil(perfil)}".` }]
}

/**
 * O que a pessoa deixa de receber porque ninguém o disse, venha ela por onde vier. A ficha é a do dia. Diaristas, PJ e quem já
 * saiu nada têm por dizer.
 */
export function oQueFaltaDizer(ficha: FichaQueSePergunta, onde: OndeTrabalha, dia: Dia): OQueFalta[] {
  if (ehFreelancer(ficha) || ficha.vinculo === vinculoPj || !estaAtivaEm(ficha, dia)) return []
  return [
    ...(disseDosVales(ficha) ? [] : [{ falta: 'vales', frase: 'A ficha não diz se recebe vales.' } as const]),
    ...riscoQueFalta(ficha, onde, dia),
    ...perfilQueFalta(ficha, onde, dia),
  ]
}

export const faltaDizerDosVales = (ficha: FichaQueSePergunta, dia: Dia): boolean =>
  oQueFaltaDizer(ficha, {}, dia).some(({ falta }) => falta === 'vales')
