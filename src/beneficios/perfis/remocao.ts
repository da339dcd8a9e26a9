import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { PerfilBeneficio } from '../tipos'

/** Quantas fichas têm o perfil hoje, e quantas só o tiveram em meses anteriores. */
export interface UsoDoPerfil {
  hoje: number
  antes: number
}

export const consequenciasDeRemover = ({ hoje, antes }: UsoDoPerfil): string[] =>
  [
    hoje && `${hoje} ficha(s) usam hoje: o VT sem rota e o VR/VA pelo perfil saem zero no próximo pedido`,
    antes &&
      `${antes} ficha(s) usaram em meses anteriores: se um desses meses for recalculado, o vale dele sai zero e o acerto desconta da pessoa`,
  ].filter(frase => typeof frase === 'string')

export const MELHOR_ARQUIVAR =
  'O certo é arquivar (botão ao lado do nome do perfil): ele sai das listas de escolha e o passado continua certo. Para tirar quem usa hoje: Pessoas → Colaboradores → ficha → aba Benefícios → outro perfil → Salvar alterações (ou "Dar a um grupo…" em outro perfil).'

export const recusaDeRemover = (nome: string, uso: UsoDoPerfil): string =>
  `O perfil "${nome}" não pode ser removido: ${consequenciasDeRemover(uso).join('; ')}. ${MELHOR_ARQUIVAR} Só o administrador remove um perfil em uso.`

type Lista = readonly PerfilBeneficio[]

/** A página não tira da lista um perfil guardado: grava-a com ele ainda no lugar, e o servidor o remove depois. */
export function separarOsRemovidos(guardados: Lista, editados: Lista) {
  const deAgora = mapaPorId(guardados)
  const deMim = mapaPorId(editados)
  return {
    removidos: guardados.filter(({ id }) => !deMim.has(id)),
    perfis: [
      ...guardados.map(perfil => deMim.get(perfil.id) ?? perfil),
      ...editados.filter(({ id }) => !deAgora.has(id)),
    ],
  }
}
