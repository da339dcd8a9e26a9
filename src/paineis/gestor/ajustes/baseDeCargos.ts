import { type ReguaDoGestor, reguasDoSetor } from '../reguas'
import { IDS_DOS_SETORES, type SetorDoGestor } from '../setores'
import { CARGOS_PADRAO, FONTE_DOS_CARGOS, type TextoDoCargo } from './cargosPadrao'
import { NIVEIS, type NivelDoCargo } from './configDoGestor'

/** O que faz um cargo: é o contexto com que o modelo escreve, e nunca uma regra de cálculo. */
export interface CargoDaBase extends TextoDoCargo {
  /** "financeiro.gerente": também o id do texto que a empresa pôs no lugar. */
  id: string
  setor: SetorDoGestor
  nivel: NivelDoCargo
  grave: string
  reguas: readonly ReguaDoGestor[]
  fonte: string
  /** A empresa pôs o seu texto no lugar deste. */
  editado: boolean
}

/** Coleção `gestor_conhecimento`: o que a empresa escreveu no lugar do texto padrão. */
export interface ConhecimentoDoGestor {
  id: string
  missao?: string
  acompanha?: string[]
  rotina?: Partial<TextoDoCargo['rotina']>
  grave?: string
  atualizadoPorUid?: string
}

export const LIMITES_DO_CARGO = { missao: 400, pergunta: 200, perguntas: 8, rotina: 300, grave: 300 }

const niveis = Object.keys(NIVEIS) as NivelDoCargo[]

export const baseDeCargosPadrao = (): CargoDaBase[] =>
  IDS_DOS_SETORES.flatMap(setor =>
    niveis.map(nivel => ({
      id: `${setor}.${nivel}`,
      setor,
      nivel,
      ...CARGOS_PADRAO[setor].niveis[nivel],
      grave: CARGOS_PADRAO[setor].grave,
      reguas: reguasDoSetor(setor),
      fonte: FONTE_DOS_CARGOS,
      editado: false,
    })),
  )

const textoLimitado = (valor: unknown, limite: number): string | null =>
  typeof valor === 'string' ? valor.trim().slice(0, limite) : null

/** O texto da empresa vale onde ela escreveu alguma coisa; no resto, o padrão. */
export function aplicarConhecimento(
  cargo: CargoDaBase,
  daEmpresa: Partial<ConhecimentoDoGestor> | null | undefined,
): CargoDaBase {
  if (!daEmpresa) return cargo
  const { missao, perguntas, pergunta, rotina, grave } = LIMITES_DO_CARGO
  const linhas = Array.isArray(daEmpresa.acompanha)
    ? daEmpresa.acompanha.flatMap(linha => textoLimitado(linha, pergunta) || []).slice(0, perguntas)
    : []
  const daRotina = (quando: keyof TextoDoCargo['rotina']) =>
    textoLimitado(daEmpresa.rotina?.[quando], rotina) || cargo.rotina[quando]
  return {
    ...cargo,
    missao: textoLimitado(daEmpresa.missao, missao) || cargo.missao,
    acompanha: linhas.length ? linhas : cargo.acompanha,
    rotina: { diaria: daRotina('diaria'), semanal: daRotina('semanal'), mensal: daRotina('mensal') },
    grave: textoLimitado(daEmpresa.grave, grave) || cargo.grave,
    editado: true,
  }
}
