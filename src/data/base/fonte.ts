import { linhasLiberadas } from './degraus'
import { definicoesDasChaves, linhasDaBase } from './embutida/catalogo'
import { type BaseParaCalculo, ehRegistro, type LinhaDaBase, type LinhaDeCalculo, linhaParaCalculo } from './linhas'

/** Um documento de `fiscal_global_valores`, como veio do banco. */
export type LinhaPublicada = Partial<LinhaDaBase> & { id: string }

const serveParaCalculo = ({ chave, escopo, vigencia }: LinhaDaBase): boolean =>
  typeof chave === 'string' && ehRegistro(vigencia) && escopo?.tipo === 'global'

/** O que a plataforma publicou para todos e este ambiente já pode usar. */
export const linhasGlobaisDaBase = (publicadas: readonly LinhaPublicada[], ambiente: string): LinhaDeCalculo[] =>
  linhasLiberadas(
    publicadas.map(linha => ({ ...linha, linhaId: linha.linhaId || linha.id }) as LinhaDaBase),
    ambiente,
  )
    .filter(serveParaCalculo)
    .map(linhaParaCalculo)

const EMBUTIDA: BaseParaCalculo = { linhas: linhasDaBase, definicoes: definicoesDasChaves }

/** A base do aplicativo com as linhas publicadas depois dele; a de mesmo id entra no lugar da que veio embutida. */
export function baseComPublicadas(linhas: readonly LinhaDeCalculo[]): BaseParaCalculo {
  if (!linhas.length) return EMBUTIDA
  const porId = new Map([...linhasDaBase, ...linhas].map(linha => [linha.linhaId, linha]))
  return { ...EMBUTIDA, linhas: [...porId.values()] }
}

let fonte = EMBUTIDA
const ouvintes = new Set<() => void>()

/** A base que as contas desta página leem. */
export const fonteDaBase = (): BaseParaCalculo => fonte

export function ouvirFonteDaBase(aoMudar: () => void): () => void {
  ouvintes.add(aoMudar)
  return () => void ouvintes.delete(aoMudar)
}

export function aplicarLinhasPublicadas(linhas: readonly LinhaDeCalculo[]): void {
  const nova = baseComPublicadas(linhas)
  if (nova === fonte) return
  fonte = nova
  for (const avisar of [...ouvintes]) avisar()
}
