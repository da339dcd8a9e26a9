/*
 * Maps each report id to the function that builds its result, so TelaDoRelatorio can pick one by
 * id.
 */
import { abc } from './construtores/abc'
import { consumo } from './construtores/consumo'
import { naRua } from './construtores/naRua'
import { parados } from './construtores/parados'
import { porUsuario } from './construtores/porUsuario'
import { posicao } from './construtores/posicao'
import { reposicao } from './construtores/reposicao'
import { validades } from './construtores/validades'
import type { ConstrutorDoRelatorio, IdDoRelatorio } from './modelo'

/**
 * Builders can have a line type of their own, as abc does; the cast puts them behind one common
 * signature.
 */
export const construirRelatorio = {
  posicao,
  reposicao,
  consumo,
  abc,
  parados,
  'na-rua': naRua,
  'por-usuario': porUsuario,
  validades,
} as Readonly<Record<IdDoRelatorio, ConstrutorDoRelatorio>>
