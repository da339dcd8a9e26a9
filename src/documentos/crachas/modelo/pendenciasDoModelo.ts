/*
 * Finds what a badge model still lacks, from the catalogue's flags and the elements the model
 * holds. The catalogue is walked in its own order, and each required or recommended field that
 * isn't printed gives one item with its reason. Empty free texts are a separate question, answered
 * with the elements themselves.
 */
import type { ElementoDoCracha, ModeloDeCracha } from '../tipos'
import { CHAVES_DOS_CAMPOS, type ChaveDoCampo, campoDoCatalogo } from './catalogoDeCampos'

export interface PendenciaDoModelo {
  campo: ChaveDoCampo
  /** A lei o exige do vigilante; senão, é só recomendado. */
  legal: boolean
  motivo: string
}

const MOTIVOS: Partial<Record<ChaveDoCampo, string>> = {
  nome: 'Falta o nome de quem usa o crachá.',
  foto: 'Falta a foto de quem usa o crachá.',
  funcao: 'Falta a função: é por ela que se sabe o que a pessoa faz no posto.',
  empresaNome: 'Falta o nome da empresa empregadora.',
  cnv: 'Falta o número da Carteira Nacional de Vigilante (CNV).',
  validade: 'Falta a validade da Carteira Nacional de Vigilante (CNV).',
  assinatura: 'Falta a assinatura da empresa, que autentica o crachá.',
}

/** Um elemento oculto não é impresso: é como se não estivesse lá. */
export const levaOCampo = ({ campos }: ModeloDeCracha, chave: ChaveDoCampo): boolean =>
  campos.some(({ tipo, campo, oculto }) => tipo === 'campo' && campo === chave && !oculto)

export function pendenciasDoModelo(modelo: ModeloDeCracha): PendenciaDoModelo[] {
  return CHAVES_DOS_CAMPOS.flatMap(campo => {
    const { exigidoIN340, recomendado } = campoDoCatalogo(campo)
    // The requirement only binds a guard's badge. On another badge a missing CNV gives nothing,
    // while a missing name is still reported as recommended.
    const legal = modelo.paraVigilante && !!exigidoIN340
    if ((!legal && !recomendado) || levaOCampo(modelo, campo)) return []
    // The built sentence serves a field flagged in the catalogue without an entry in MOTIVOS.
    return [{ campo, legal, motivo: MOTIVOS[campo] ?? `Falta ${campoDoCatalogo(campo).rotulo.toLowerCase()}.` }]
  })
}

export const faltasLegais = (modelo: ModeloDeCracha): PendenciaDoModelo[] =>
  pendenciasDoModelo(modelo).filter(({ legal }) => legal)

export const textosVazios = ({ campos }: ModeloDeCracha): ElementoDoCracha[] =>
  campos.filter(({ tipo, campo, conteudo }) => tipo === 'campo' && campo === 'texto' && !conteudo?.trim())
