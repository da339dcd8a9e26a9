import { passaNosFiltros } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusarSe } from '@nuvem/comum/erros'
import { type Dados, MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Lote } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { chavesDoRegistro, colecaoDasReservas, idDaReserva } from '@/data/chaves/catalogo'
import type { Mesa } from '@/data/servidor/mesa'
import { acesso } from '../acesso'
import { CPF_DE_OUTRA_ATIVA, comEsteCpf, haOutraAtiva } from '../ficha/cpfDeOutraFicha'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'

export const caminhoDaFicha = (orgId: string, id: string) => `orgs/${orgId}/funcionarios/${id}` as const

export const pastaDasFotos = (orgId: string, id: string): string => `orgs/${orgId}/funcionarios/${id}`

/** A ficha, se esta pessoa a pode ver: quem só vê algumas empresas não mexe nas fichas das outras. */
export async function lerFicha({ ator, banco }: Contexto, id: string): Promise<Funcionario | null> {
  const ficha = await banco.ler<Funcionario>(caminhoDaFicha(ator.orgId, id))
  if (ficha && !passaNosFiltros(acesso.funcionarios!.linhas!(ator, true), { id, dados: { ...ficha } }))
    throw new ErroDaNuvem('permission-denied', 'Esta ficha é de uma empresa que o seu acesso não inclui.')
  return ficha
}

export const reservasDaFicha = (orgId: string, ficha: Funcionario): string[] =>
  chavesDoRegistro('funcionarios', ficha).map(
    ({ especie, valor }) =>
      `orgs/${orgId}/${colecaoDasReservas('funcionarios')}/${idDaReserva(orgId, especie.tipo, valor)}`,
  )

/** Como na regra da ficha: quem traz alguém de volta, por ação sua, não põe a trabalhar duas fichas com o mesmo CPF. */
export async function recusarSeOutraTrabalha({ t, raiz }: Pick<Mesa, 't' | 'raiz'>, ficha: Funcionario): Promise<void> {
  if (estaAtivaEm(ficha)) return
  for (const chave of chavesDoRegistro('funcionarios', ficha)) {
    const doCpf = await t.buscar(`${raiz}/funcionarios`, { filtros: comEsteCpf(chave) })
    recusarSe(haOutraAtiva(doCpf, ficha.id) && CPF_DE_OUTRA_ATIVA)
  }
}

export const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })

/** Só os campos em que o registro muda: o que outra pessoa gravar nos demais, neste instante, não se perde. */
export function soOQueMuda(antes: Dados, depois: Dados): object {
  const sairam = Object.keys(antes).filter(campo => !(campo in depois))
  const mudaram = Object.entries(depois).filter(([campo, valor]) => valor !== antes[campo])
  return Object.fromEntries([...sairam.map(campo => [campo, APAGAR]), ...mudaram])
}

/** Grava aos poucos: o histórico de anos não cabe num commit só. */
export async function emLotes<T>(
  { banco }: Contexto,
  itens: readonly T[],
  juntar: (lote: Lote, item: T) => void,
): Promise<void> {
  const POR_LOTE = 400
  for (let i = 0; i < itens.length; i += POR_LOTE) {
    const lote = banco.lote()
    for (const item of itens.slice(i, i + POR_LOTE)) juntar(lote, item)
    await banco.escrever(lote)
  }
}
