import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { quemNaoTrabalha } from '@/escalas/conferir/servidor/quemNaoTrabalha'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { limitesDaPessoa, soOAlcance } from '@/sessao/permissoes/limites'
import { atoresDoAmbiente, quemAindaOuve } from '@/sessao/servidor/quemAlcanca'
import { papeisVeemARegua, type ReguaDoGestor } from '../reguas'
import { type PapelDoGestor, setorPeloId } from '../setores'
import { type Achado, type Alcance, type ItemAchado, reunirAchado } from './achados'

/** O que se achou em cada régua. */
export type PorRegua = ReadonlyMap<string, Achado>

export const porRegua = (itens: readonly ItemAchado[]): PorRegua =>
  new Map([...agruparPor(itens, ({ reguaId }) => reguaId)].map(([id, dela]) => [id, reunirAchado(dela)]))

/** Alguém, com o que lhe cabe de uma régua. */
interface Cobrado {
  uid: string
  achado: Achado
}

const chaveDoItem = ({ chave, texto }: ItemAchado): string => chave ?? texto
const oQueSeCobra = ({ achado }: Cobrado): string[] => achado.itens.map(chaveDoItem)

const DE_QUE_SE_LIMITA = ['empresas', 'clientes', 'postos'] as const
const chaveDosLimites = (quem: Ator): string =>
  JSON.stringify(DE_QUE_SE_LIMITA.map(colecao => limitesDaPessoa(colecao, quem)))

/** Quem pode ser cobrado, e o que cada um acha dentro das suas empresas, clientes e postos. */
export async function lerEquipe(
  meios: Pick<Meios, 'banco'>,
  ambiente: string,
  acharPara: (alcanca: Alcance) => readonly ItemAchado[],
  hoje: Dia,
) {
  const atores = await atoresDoAmbiente(meios, ambiente)
  // A entrada da televisão tem um papel, mas ninguém atrás dela.
  const pessoas = new Map(atores.filter(({ soOlha }) => !soOlha).map(quem => [quem.uid, quem]))
  const doEscritorio = [...pessoas.values()].filter(quem => temPapel(quem, ...EQUIPE))
  const fora = await quemNaoTrabalha(meios.banco, `orgs/${ambiente}`, doEscritorio, hoje)
  // Quem tem os mesmos limites acha as mesmas coisas: a conta faz-se uma vez para todos.
  const contas = new Map<string, PorRegua>()

  const ve = (regua: ReguaDoGestor, uid: string): boolean => papeisVeemARegua(regua, pessoas.get(uid)?.papeis ?? [])
  const doPapel = (papel: PapelDoGestor) =>
    [...pessoas.values()].filter(({ papeis }) => papeis.includes(papel)).map(({ uid }) => uid)
  function achadosDe(uid: string): PorRegua | null {
    const quem = pessoas.get(uid)
    if (!quem) return null
    const chave = chaveDosLimites(quem)
    const conta = contas.get(chave) ?? porRegua(acharPara(soOAlcance(quem)))
    contas.set(chave, conta)
    return conta
  }
  const acham = (regua: ReguaDoGestor, uids: readonly string[]): Cobrado[] =>
    uids.flatMap(uid => {
      const achado = achadosDe(uid)?.get(regua.id)
      return achado ? { uid, achado } : []
    })

  /**
   * O que só esperaria por quem hoje não trabalha, espera também pelos outros do papel do setor e, do que nenhum deles alcança, pelos
   * administradores.
   */
  function noLugarDeQuemFalta(regua: ReguaDoGestor, cobrados: readonly Cobrado[]): Cobrado[] {
    const [ausentes, presentes] = [true, false].map(falta => cobrados.filter(({ uid }) => fora.has(uid) === falta))
    const deAlguem = new Set(presentes!.flatMap(oQueSeCobra))
    const esperam = new Set(ausentes!.flatMap(oQueSeCobra).filter(item => !deAlguem.has(item)))
    return [setorPeloId(regua.setor).papelPadrao, 'Admin' as const].flatMap(papel => {
      const podem = doPapel(papel).filter(uid => esperam.size > 0 && !fora.has(uid) && ve(regua, uid))
      const noLugar = acham(regua, podem).flatMap(({ uid, achado }) => {
        const itens = achado.itens.filter(item => esperam.has(chaveDoItem(item)))
        return itens.length ? { uid, achado: reunirAchado(itens) } : []
      })
      for (const item of noLugar.flatMap(oQueSeCobra)) esperam.delete(item)
      return noLugar
    })
  }

  return {
    ve,
    nomeDe: (uid: string): string => pessoas.get(uid)?.nome ?? '',
    achadosDe,
    /** Os que o Admin escolheu ou, sem escolha, ou se já nenhum deles entra no sistema, todos do papel do setor. */
    aQuemCobrar(regua: ReguaDoGestor, escolhidos?: readonly string[]) {
      const doSetor = doPapel(setorPeloId(regua.setor).papelPadrao)
      const ouvem = escolhidos ? quemAindaOuve(escolhidos, uid => pessoas.has(uid), doSetor) : doSetor
      const podem = ouvem.filter(uid => ve(regua, uid))
      const cobrados = acham(regua, podem)
      return {
        cobrados: [...cobrados, ...noLugarDeQuemFalta(regua, cobrados)],
        recusados: ouvem === doSetor ? 0 : ouvem.length - podem.length,
      }
    },
  }
}

export type EquipeDaRodada = Awaited<ReturnType<typeof lerEquipe>>
