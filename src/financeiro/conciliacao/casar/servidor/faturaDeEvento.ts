/*
 * Lets reconciliation treat an event invoice as a contract invoice. Reading converts the stored
 * invoice to the contract shape; writing takes a patch in that shape, translates it back and saves
 * the event invoice with an entry in the audit trail.
 */
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { comOsRecebimentos, receberDaFatura } from '@/eventos/faturas/fatura'
import { faturaDeEventoComoFatura, recebimentosDaFaturaDeEvento } from '@/eventos/faturas/faturaDeEventoComoFatura'
import { caminhoDaFatura, faturaDaPessoa } from '@/eventos/faturas/servidor/faturaNaMesa'
import type { FaturaDeEvento, RecebimentoDaFaturaDeEvento } from '@/eventos/tiposDaNoite'
import type { Fatura } from '@/faturamento/tipos'
import { veValores } from '@/sessao/permissoes/direitos'
import { RecusaDaConciliacao, recusarSe } from '../recusa'
import { type TituloNaMesa, umaFatura } from '../titulo'
import type { MesaDaConciliacao } from './mesa'

/** A conciliação fala dela como de uma fatura de contrato: daí vêm as marcas e a lista dos recebimentos. */
function mudancaDaFatura(fatura: FaturaDeEvento, patch: Partial<Fatura>): Partial<FaturaDeEvento> {
  // Tests for the key, not the value: a mark present as undefined is kept here so that it
  // overrides the stored one and gravar then drops it.
  const marcas = Object.fromEntries(
    (['conciliacao', 'conciliacoesAnteriores', 'mesesConciliados'] as const)
      .filter(campo => campo in patch)
      .map(campo => [campo, patch[campo]]),
  )
  // A patch without receipts changes only the marks and leaves the stored list alone.
  if (!('recebimentos' in patch)) return marcas
  const havia = recebimentosDaFaturaDeEvento(fatura)
  const lista: readonly RecebimentoDaFaturaDeEvento[] = patch.recebimentos ?? []
  const recebimentos = lista.map(recebimento => {
    const { em, valorCentavos, descontoCentavos, contaBancariaId = null, entreEmpresas, venciaEm } = recebimento
    return {
      em,
      valorCentavos,
      ...(descontoCentavos && { descontoCentavos }),
      contaBancariaId,
      ...(entreEmpresas && { entreEmpresas }),
      ...(venciaEm && { venciaEm }),
    }
  })
  // The list's length tells what happened. With two receipts stored, a list of one undoes a
  // receipt, a list of two replaces them in place, and a list of three records its last entry
  // through receberDaFatura, which may refuse it.
  if (recebimentos.length < havia.length) return { ...marcas, ...comOsRecebimentos(fatura, recebimentos) }
  if (recebimentos.length === havia.length) return { ...marcas, recebimentos }
  const recebido = receberDaFatura(fatura, recebimentos.at(-1)!)
  if ('recusa' in recebido) throw new RecusaDaConciliacao(recebido.recusa)
  return { ...marcas, ...recebido.mudanca }
}

export async function lerFaturaDeEvento({ t, contexto }: MesaDaConciliacao, faturaId: string): Promise<TituloNaMesa> {
  const { ator } = contexto
  recusarSe(!veValores(ator) && 'O seu acesso não mostra o dinheiro dos eventos: peça a quem cuida dele.')
  const fatura = await faturaDaPessoa(t, contexto, faturaId)
  return {
    titulo: umaFatura(faturaDeEventoComoFatura(fatura)),
    gravar(patch: Partial<Fatura>) {
      const { id, ...antes } = fatura
      const mudada = { ...antes, ...mudancaDaFatura(fatura, patch) }
      // Only top-level undefined entries are removed; null values stay. The trail receives the
      // same object that is written.
      const depois = Object.fromEntries(Object.entries(mudada).filter(([, valor]) => valor !== undefined))
      t.gravar(caminhoDaFatura(ator.orgId, id), depois)
      anotarNaTrilha(t, ator, { acao: 'alteracao', colecao: 'eventos_faturas', docId: id, antes, depois })
    },
  }
}
