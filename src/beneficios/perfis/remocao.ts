import { mapaPorId } from '@/data/empresa/mapaPorId'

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

/** A página não tira da lista o que está guardado: grava-a com ele ainda no lugar, e o servidor o remove depois. */
export function separarOsRemovidos<T extends { id: string }>(guardados: readonly T[], editados: readonly T[]) {
  const deAgora = mapaPorId(guardados)
  const deMim = mapaPorId(editados)
  return {
    removidos: guardados.filter(({ id }) => !deMim.has(id)),
    lista: [...guardados.map(item => deMim.get(item.id) ?? item), ...editados.filter(({ id }) => !deAgora.has(id))],
  }
}
