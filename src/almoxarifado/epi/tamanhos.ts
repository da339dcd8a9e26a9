/*
 * Lists the size options offered for each garment and turns a person's stored sizes into a full
 * set of strings. The garment list also feeds the list of fields read back, so a garment added
 * there is read by `tamanhosGuardados` too.
 */
import type { TamanhosDaPessoa } from '../tiposDoMaterial'

export type CampoDeTamanho = Exclude<keyof TamanhosDaPessoa, 'id'>

const LETRAS = ['PP', 'P', 'M', 'G', 'GG', 'XG', 'XGG']
/**
 * Both ends are included: 34 to 60 by 2 gives 26 / 2 + 1 = 14 sizes.
 */
const numeros = (de: number, ate: number, passo: number): string[] =>
  Array.from({ length: Math.floor((ate - de) / passo) + 1 }, (_, i) => String(de + i * passo))

export const ROUPAS: readonly { campo: CampoDeTamanho; rotulo: string; tamanhos: readonly string[] }[] = [
  { campo: 'camisa', rotulo: 'Camisa', tamanhos: LETRAS },
  { campo: 'calca', rotulo: 'Calça', tamanhos: numeros(34, 60, 2) },
  { campo: 'calcado', rotulo: 'Calçado', tamanhos: numeros(33, 48, 1) },
  { campo: 'colete', rotulo: 'Colete', tamanhos: LETRAS },
  { campo: 'luva', rotulo: 'Luva', tamanhos: [...LETRAS, ...numeros(7, 11, 1)] },
]

export const MODELAGENS = [
  { id: 'F', nome: 'Feminina' },
  { id: 'M', nome: 'Masculina' },
]

const CAMPOS_DE_TAMANHO: readonly CampoDeTamanho[] = [...ROUPAS.map(({ campo }) => campo), 'genero']

export type Tamanhos = Record<CampoDeTamanho, string>

/**
 * A missing person, or a field that is null or absent, becomes '', so callers get a string in each
 * field.
 */
export const tamanhosGuardados = (guardados: TamanhosDaPessoa | undefined): Tamanhos =>
  Object.fromEntries(CAMPOS_DE_TAMANHO.map(campo => [campo, guardados?.[campo] ?? ''])) as Tamanhos
