import { ehMapa } from '@nuvem/comum/valores'
import { linhasLiberadas } from './degraus'
import { definicoesDasChaves, linhasDaBase } from './embutida/catalogo'
import {
  type BaseParaCalculo,
  type LinhaDaBase,
  type LinhaDeCalculo,
  linhaConfirmada,
  linhaParaCalculo,
} from './linhas'

/** Um documento de `fiscal_global_valores`, como veio do banco. */
export type LinhaPublicada = Partial<LinhaDaBase> & { id: string }

const serveParaCalculo = ({ chave, escopo, vigencia }: LinhaDaBase): boolean =>
  typeof chave === 'string' && ehMapa(vigencia) && escopo?.tipo === 'global'

/** O que a plataforma publicou para todos e este ambiente já pode usar. */
export const linhasGlobaisDaBase = (publicadas: readonly LinhaPublicada[], ambiente: string): LinhaDeCalculo[] =>
  linhasLiberadas(
    publicadas.map(linha => ({ ...linha, linhaId: linha.linhaId || linha.id }) as LinhaDaBase),
    ambiente,
  )
    .filter(serveParaCalculo)
    .map(linhaParaCalculo)

const EMBUTIDA: BaseParaCalculo = { linhas: linhasDaBase, definicoes: definicoesDasChaves }

const inicioDa = ({ vigencia }: LinhaDeCalculo): string => vigencia.inicio || vigencia.vale_sem_confirmacao_desde || ''
const lugarDa = (linha: LinhaDeCalculo): string =>
  `${linha.chave} ${JSON.stringify(linha.dimensoes)} ${inicioDa(linha)}`

/** A base do aplicativo com as linhas publicadas depois dele, no lugar das embutidas que elas corrigem. */
export function baseComPublicadas(
  publicadas: readonly LinhaDeCalculo[],
  doAplicativo: readonly LinhaDeCalculo[] = linhasDaBase,
): BaseParaCalculo {
  if (!publicadas.length) return doAplicativo === linhasDaBase ? EMBUTIDA : { ...EMBUTIDA, linhas: doAplicativo }
  const ids = new Set(publicadas.map(({ linhaId }) => linhaId))
  const lugares = new Set(publicadas.filter(linhaConfirmada).map(lugarDa))
  const embutidas = doAplicativo.filter(linha => !ids.has(linha.linhaId) && !lugares.has(lugarDa(linha)))
  // Quem procura a primeira linha em vigor acha a que começou por último.
  const linhas = [...publicadas, ...embutidas].sort((a, b) => inicioDa(b).localeCompare(inicioDa(a)))
  return { ...EMBUTIDA, linhas }
}

let fonte = EMBUTIDA
const ouvintes = new Set<() => void>()

/** A base que as contas desta página leem. No servidor é só a embutida: lá, a que vale vem de `baseDoAmbiente`. */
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
