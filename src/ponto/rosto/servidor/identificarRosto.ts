import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { type Descritor, ehDescritor, faceDistance } from '@/data/rosto/descritor'
import { type RostosParecidos, rostosMaisParecidos } from '@/data/rosto/duplicidadeFacial'
import { lerAmostras } from '@/data/rosto/faceAmostras'
import { LIMIAR_IDENTIDADE, vereditoDoConvite } from '@/data/rosto/faceLimiar'
import { type CandidatoDoRosto, matchFace, menorDistancia, type ResultadoDoMatch } from '@/data/rosto/matchFace'
import type { BaseDeRostos, BiometriaFacial } from '../../tipos'

export interface RostoNaMemoria extends CandidatoDoRosto {
  id: string
}

/** Só os números, num quarto do espaço que ocupam como listas. O rosto aposentado fica de fora, como no relógio. */
function resumir({ id, funcionarioId, nome, ativo, descriptor, amostras }: BiometriaFacial): RostoNaMemoria | null {
  if (!ativo || !ehDescritor(descriptor)) return null
  return {
    id,
    funcionarioId,
    nome,
    descriptor: Float32Array.from(descriptor),
    amostras: lerAmostras(amostras)
      .filter(ehDescritor)
      .map(amostra => Float32Array.from(amostra)),
  }
}

function* soDe(rostos: Iterable<RostoNaMemoria>, pessoas: ReadonlySet<string>): Generator<RostoNaMemoria> {
  for (const rosto of rostos) if (pessoas.has(rosto.funcionarioId)) yield rosto
}

/** Se alguma destas fichas tem um rosto cadastrado. */
export async function temRostoCadastrado(
  { banco }: Pick<Meios, 'banco'>,
  ambiente: string,
  base: BaseDeRostos,
  fichas: ReadonlySet<string>,
): Promise<boolean> {
  const guardados = await banco.naMemoria(caminhoDaColecao(ambiente, base), resumir)
  return !soDe(guardados.values(), fichas).next().done
}

/**
 * Se o rosto é o desta pessoa, a quem pertencem todas estas fichas. Perto do dela não basta: a média de muitos rostos não
 * é o de ninguém, e fica perto de quase todos.
 */
export async function ehORostoDe(
  { banco }: Pick<Meios, 'banco'>,
  ambiente: string,
  base: BaseDeRostos,
  descriptor: Descritor,
  fichasDela: ReadonlySet<string>,
): Promise<boolean> {
  const leitura = Array.from(descriptor)
  if (!ehDescritor(leitura)) return false
  let dela = Infinity
  let deOutra = Infinity
  for (const rosto of (await banco.naMemoria(caminhoDaColecao(ambiente, base), resumir)).values()) {
    const distancia = menorDistancia(leitura, rosto)
    if (fichasDela.has(rosto.funcionarioId)) dela = Math.min(dela, distancia)
    else deOutra = Math.min(deOutra, distancia)
  }
  return vereditoDoConvite(dela, deOutra - dela) !== 'recusa'
}

/** De quem é o rosto, entre todos os da base ou só entre estas pessoas: o que `matchFace` responderia no relógio. */
export async function identificarRosto(
  { banco }: Pick<Meios, 'banco'>,
  ambiente: string,
  base: BaseDeRostos,
  descriptor: Descritor,
  entre?: readonly string[],
): Promise<ResultadoDoMatch<RostoNaMemoria> | null> {
  // Um descritor mais curto fica perto de todo mundo, e este pode vir de uma página aberta a qualquer um.
  if (!ehDescritor(Array.from(descriptor))) return null
  const guardados = await banco.naMemoria(caminhoDaColecao(ambiente, base), resumir)
  const rostos = guardados.values()
  return matchFace(descriptor, entre ? soDe(rostos, new Set(entre)) : rostos)
}

/** Os cadastros perto o bastante para serem da mesma pessoa, para `duplicidadeFacial` julgar. */
export async function parecidosNaBase(
  { banco }: Pick<Meios, 'banco'>,
  ambiente: string,
  base: BaseDeRostos,
  descriptor: Descritor,
): Promise<RostosParecidos> {
  const guardados = await banco.naMemoria(caminhoDaColecao(ambiente, base), resumir)
  const perto = (referencia: Descritor | undefined) =>
    !!referencia && faceDistance(descriptor, referencia) <= LIMIAR_IDENTIDADE
  const candidatos = [...guardados.values()]
    .filter(rosto => perto(rosto.descriptor) || rosto.amostras?.some(perto))
    .map(rosto => ({ ...rosto, amostras: rosto.amostras?.map(amostra => Array.from(amostra)) }))
  return rostosMaisParecidos(descriptor, candidatos)
}
