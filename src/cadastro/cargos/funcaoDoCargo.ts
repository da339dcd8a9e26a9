/*
 * Reads a cargo's free text as one of the functions the system knows, and maps each function to
 * its union category. The company's stored answer comes first, looked up by chaveDoCargo; without
 * a usable one, patterns are tried on the normalised name. The result says which of the two it
 * was.
 */
import { normalizarTexto } from '@/data/texto/basico'
import type { ChaveDaCategoria } from './categorias'
import { inicioDoNome, normalizarNomeDeCargo } from './nomeDeCargo'

/** A função que o sistema entende de um cargo, e a categoria sindical de quem a exerce. */
const CATEGORIA_DA_FUNCAO = {
  vigilante: 'vigilancia',
  vigilanteArmado: 'vigilancia',
  vigilanteLider: 'vigilancia',
  bombeiroCivil: 'bombeiroCivil',
  controladorAcesso: 'asseio',
  porteiro: 'asseio',
  asg: 'asseio',
} as const satisfies Record<string, ChaveDaCategoria>

export type FuncaoDoCargo = keyof typeof CATEGORIA_DA_FUNCAO

export const NOMES_DAS_FUNCOES: Readonly<Record<FuncaoDoCargo, string>> = {
  vigilante: 'Vigilante',
  vigilanteArmado: 'Vigilante armado',
  vigilanteLider: 'Vigilante líder',
  bombeiroCivil: 'Bombeiro civil',
  controladorAcesso: 'Controlador de acesso',
  porteiro: 'Porteiro',
  asg: 'Auxiliar de serviços gerais',
}

export const categoriaDaFuncao = (funcao: FuncaoDoCargo): ChaveDaCategoria => CATEGORIA_DA_FUNCAO[funcao]

/**
 * Order matters, as the first match wins: "vigilante lider" and "vigilante armado" also contain
 * "vigilante", so the general pattern must come after them. The patterns have no accents or
 * capitals because they run on the normalised name.
 */
const LEITURA_DOS_NOMES: readonly [RegExp, FuncaoDoCargo][] = [
  [/\bvigilante (lider|chefe)\b|^(fiscal|supervisor) de posto\b/, 'vigilanteLider'],
  [/\bvigilante armad[oa]\b/, 'vigilanteArmado'],
  [/\bvigilante\b/, 'vigilante'],
  [/\bbombeir[oa] civil\b/, 'bombeiroCivil'],
  [/\bcontrolador[a]? de acesso\b/, 'controladorAcesso'],
  [/\bporteir[oa]\b/, 'porteiro'],
  [/\b(asg|servente|faxineir[oa]|servicos gerais|limpeza)\b/, 'asg'],
]

/** A chave com que os parâmetros do DP guardam as respostas de cada cargo. */
export const chaveDoCargo = (cargo: unknown): string => normalizarTexto(inicioDoNome(cargo)).trim()

interface FuncaoEntendida {
  funcao: FuncaoDoCargo
  /** A empresa respondeu; falso é palpite pelo nome. */
  respondida: boolean
}

export function funcaoDoCargo(
  cargo: unknown,
  respostas: Readonly<Record<string, string | null>> | undefined,
): FuncaoEntendida | null {
  const resposta = respostas?.[chaveDoCargo(cargo)]
  // An answer that is null or names no known function is ignored, and the guess by name takes
  // over.
  if (resposta && Object.hasOwn(CATEGORIA_DA_FUNCAO, resposta))
    return { funcao: resposta as FuncaoDoCargo, respondida: true }
  const nome = normalizarNomeDeCargo(cargo)
  const palpite = LEITURA_DOS_NOMES.find(([padrao]) => padrao.test(nome))
  // "Coordenador" matches no pattern and gives null.
  return palpite ? { funcao: palpite[1], respondida: false } : null
}
