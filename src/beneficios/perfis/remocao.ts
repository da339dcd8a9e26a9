import { iguais } from '@nuvem/comum/consulta'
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

/** A lista se grava inteira: o que um colega criou, mudou ou removeu enquanto esta pessoa editava não se desfaz. */
export function juntarEdicoes(aoComecar: Lista, meus: Lista, guardados: Lista) {
  const [deAntes, deMim, deAgora] = [mapaPorId(aoComecar), mapaPorId(meus), mapaPorId(guardados)]
  const foraDaMinha = guardados.filter(({ id }) => !deMim.has(id))
  return {
    removidos: foraDaMinha.filter(({ id }) => deAntes.has(id)),
    perfis: [
      ...meus.flatMap(perfil =>
        iguais(perfil, deAntes.get(perfil.id) ?? null) ? (deAgora.get(perfil.id) ?? []) : perfil,
      ),
      ...foraDaMinha.filter(({ id }) => !deAntes.has(id)),
    ],
  }
}
