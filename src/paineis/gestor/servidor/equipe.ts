import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDaPessoa, soOAlcance } from '@/sessao/permissoes/limites'
import { atoresDoAmbiente, quemAindaOuve } from '@/sessao/servidor/quemAlcanca'
import { papeisVeemARegua, type ReguaDoGestor } from '../reguas'
import { setorPeloId } from '../setores'
import { type Achado, type Alcance, type ItemAchado, reunirAchado } from './achados'

/** O que se achou em cada régua. */
export type PorRegua = ReadonlyMap<string, Achado>

export const porRegua = (itens: readonly ItemAchado[]): PorRegua =>
  new Map([...agruparPor(itens, ({ reguaId }) => reguaId)].map(([id, dela]) => [id, reunirAchado(dela)]))

const DE_QUE_SE_LIMITA = ['empresas', 'clientes', 'postos'] as const
const chaveDosLimites = (quem: Ator): string =>
  JSON.stringify(DE_QUE_SE_LIMITA.map(colecao => limitesDaPessoa(colecao, quem)))

/** Quem pode ser cobrado, e o que cada um acha dentro das suas empresas, clientes e postos. */
export async function lerEquipe(
  meios: Pick<Meios, 'banco'>,
  ambiente: string,
  acharPara: (alcanca: Alcance) => readonly ItemAchado[],
) {
  const atores = await atoresDoAmbiente(meios, ambiente)
  // A entrada da televisão tem um papel, mas ninguém atrás dela.
  const pessoas = new Map(atores.filter(({ soOlha }) => !soOlha).map(quem => [quem.uid, quem]))
  // Quem tem os mesmos limites acha as mesmas coisas: a conta faz-se uma vez para todos.
  const contas = new Map<string, PorRegua>()

  const ve = (regua: ReguaDoGestor, uid: string): boolean => papeisVeemARegua(regua, pessoas.get(uid)?.papeis ?? [])
  return {
    ve,
    nomeDe: (uid: string): string => pessoas.get(uid)?.nome ?? '',
    achadosDe(uid: string): PorRegua | null {
      const quem = pessoas.get(uid)
      if (!quem) return null
      const chave = chaveDosLimites(quem)
      const conta = contas.get(chave) ?? porRegua(acharPara(soOAlcance(quem)))
      contas.set(chave, conta)
      return conta
    },
    /** Os que o Admin escolheu ou, sem escolha, ou se já nenhum deles entra no sistema, todos do papel do setor. */
    aQuemCobrar(regua: ReguaDoGestor, escolhidos?: readonly string[]) {
      const { papelPadrao } = setorPeloId(regua.setor)
      const doPapel = [...pessoas.values()].filter(({ papeis }) => papeis.includes(papelPadrao)).map(um => um.uid)
      const ouvem = escolhidos ? quemAindaOuve(escolhidos, uid => pessoas.has(uid), doPapel) : doPapel
      const podem = ouvem.filter(uid => ve(regua, uid))
      return { podem, recusados: ouvem === doPapel ? 0 : ouvem.length - podem.length }
    },
  }
}

export type EquipeDaRodada = Awaited<ReturnType<typeof lerEquipe>>
