/*
 * Decides whether a user may write items, places and sizes. Missing permission or an attempted
 * deletion returns false, while bad item data goes to recusarSe as a message for the user;
 * recusarSe takes either false or that text. Field checks look only at what changed, so old values
 * do not block an unrelated edit.
 */
import type { MudancaDeDocumento, OutroRegistro, Procura } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, mudou, naoApaga } from '@nuvem/comum/mudanca'
import { aparado } from '@/data/texto/basico'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { podeNoAlmoxarifado } from '../bens/quemGravaBens'
import type { ItemDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'
import { localCentralDoAlmoxarifado } from './locais'
import { saldosPorTamanho } from './saldo'
import { categoriasDoAlmox, NATUREZAS_DO_ITEM, type Opcao } from './vocabulario'

/** "" não é código; os outros valem para um item só, em maiúsculas ou minúsculas. */
function codigoLivre(mudanca: MudancaDeDocumento, campo: 'codigo' | 'codigoBarras', procurar?: Procura): boolean {
  const codigo = aparado(mudanca.depois?.[campo])
  if (!codigo || !mudou(mudanca, campo)) return true
  // The lookup matches exact values, so "Ab1" is searched as "Ab1", "AB1" and "ab1"; the Set drops
  // repeats.
  const escritas = [...new Set([codigo, codigo.toUpperCase(), codigo.toLowerCase()])]
  // Without procurar there is nothing to compare with, and the code counts as free.
  const iguais = procurar?.<{ id: string }>('almox_itens', [[campo, 'in', escritas]]) ?? []
  return iguais.every(({ id }) => id === mudanca.id)
}

/** Cada documento de quem tem o item repete a natureza e a categoria dele: um texto qualquer ia para todos. */
function foraDaLista(mudanca: MudancaDeDocumento, campo: 'natureza' | 'categoria', opcoes: readonly Opcao[]): boolean {
  // An empty value passes, and so does an unlisted one that was already there and did not change.
  const valor = mudanca.depois?.[campo]
  return !!valor && mudou(mudanca, campo) && !opcoes.some(opcao => opcao.valor === valor)
}

/** Os tamanhos que têm saldo, ou o devem, e por isso não saem da grade. */
export const tamanhosComSaldo = (saldo: Pick<SaldoDoAlmoxarifado, 'porLocal'> | null | undefined): string[] =>
  saldosPorTamanho({ grade: [] }, saldo).flatMap(({ tamanho, saldo: quanto }) => (tamanho && quanto ? tamanho : []))

/**
 * False for an empty list and the message otherwise, the two forms recusarSe takes.
 */
export const ficamNaGrade = (tamanhos: readonly string[]): string | false =>
  tamanhos.length > 0 &&
  `Tem saldo em ${tamanhos.join(', ')}: esse tamanho não pode sair da grade. Zere o saldo (saída, transferência ou ajuste) antes.`

export function escreveItem(
  quem: Ator,
  mudanca: MudancaDeDocumento,
  outro: OutroRegistro,
  procurar?: Procura,
): boolean {
  // Comes first because the checks below read mudanca.depois as a document that exists.
  if (!naoApaga(mudanca) || !atorPode(quem, 'almoxReceber')) return false
  const { nome, grade } = mudanca.depois as Partial<ItemDoAlmoxarifado>
  recusarSe(!aparado(nome) && 'Dê um nome ao item.')
  recusarSe(!codigoLivre(mudanca, 'codigo', procurar) && 'Este código já é de outro item.')
  recusarSe(!codigoLivre(mudanca, 'codigoBarras', procurar) && 'Este código de barras já é de outro item.')
  recusarSe(foraDaLista(mudanca, 'categoria', categoriasDoAlmox) && 'Escolha a categoria.')
  recusarSe(foraDaLista(mudanca, 'natureza', NATUREZAS_DO_ITEM) && 'Escolha a natureza.')
  if (!mudou(mudanca, 'grade')) return true
  const saldo = outro('almox_saldos', mudanca.id) as Partial<SaldoDoAlmoxarifado> | null
  // With balance in 38 and 40 and a new grade of 40 and 41, the refusal names 38. A negative
  // balance holds its size too, and an item with no balance document passes.
  recusarSe(ficamNaGrade(tamanhosComSaldo({ porLocal: saldo?.porLocal ?? {} }).filter(um => !grade?.includes(um))))
  return true
}

/**
 * The central place is refused because it lives in code, not in the collection.
 */
export const escreveLocal = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  temPapel(quem, 'Admin', 'Suprimentos') &&
  naoApaga(mudanca) &&
  mudanca.id !== localCentralDoAlmoxarifado.id &&
  !!aparado(mudanca.depois?.nome)

/**
 * Both conditions are needed: the permission to deliver and the right to this particular action.
 */
export const gravaTamanhos = (quem: Ator, acao: 'inserir' | 'editar'): boolean =>
  atorPode(quem, 'almoxEntregar') && podeNoAlmoxarifado(quem, acao)

export const escreveTamanhos = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  naoApaga(mudanca) && gravaTamanhos(quem, ehCriacao(mudanca) ? 'inserir' : 'editar')
