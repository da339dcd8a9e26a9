/*
 * Reduces posts, invoices, calls and audits to what one client sees on the home screen. The
 * client's posts are gathered first, and calls and audits count only if they belong to one of
 * them.
 */
import type { Chamado } from '@/campo/chamados/chamado'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { inteiro } from '@/data/texto/numeros'
import type { Posto } from '@/escalas/tipos'
import type { Fatura } from '@/faturamento/tipos'
import type { AuditoriaDeQualidade } from './tipos'

interface DadosDoCliente {
  clienteId: string
  postos: readonly Pick<Posto, 'id' | 'nome' | 'clienteId'>[]
  /**
   * No client id comes with the invoices, so they are counted as given: the caller must pass just
   * this client's.
   */
  faturas: readonly Pick<Fatura, 'status'>[]
  chamados: readonly Pick<Chamado, 'postoId' | 'status'>[]
  auditorias: readonly AuditoriaDeQualidade[]
}

const CHAMADO_FEITO = 'Concluído'

/** O que a tela inicial diz a quem contrata a empresa, só dos postos dele. */
export function resumoDoCliente({ clienteId, postos, faturas, chamados, auditorias }: DadosDoCliente) {
  const nomes = new Map(postos.filter(posto => posto.clienteId === clienteId).map(({ id, nome }) => [id, nome]))
  // The filter makes a new array, so sorting leaves the caller's list alone. Dates compare as ISO
  // text, which puts an instant after the bare date of the same day.
  const feitas = auditorias
    .filter(({ postoId }) => nomes.has(postoId))
    .sort((a, b) => (b.data > a.data ? 1 : b.data < a.data ? -1 : 0))
    .map(({ id, postoId, nota }) => ({ id, posto: nomes.get(postoId) || 'Unidade', nota: inteiro(nota) }))
  const soma = feitas.reduce((total, { nota }) => total + nota, 0)
  return {
    faturasEmAberto: faturas.filter(faturaEmAberto).length,
    chamadosPendentes: chamados.filter(({ postoId, status }) => status !== CHAMADO_FEITO && nomes.has(postoId)).length,
    auditorias: feitas,
    /** Nula sem nenhuma auditoria. */
    qualidade: feitas.length ? Math.round(soma / feitas.length) : null,
  }
}
