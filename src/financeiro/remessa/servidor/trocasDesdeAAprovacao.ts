import type { Transacao } from '@nuvem/servidor/banco'
import { limitesDoPeriodo, paraISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { DecisaoDeAprovacao } from '../../aprovar/historico/tipos'
import type { Despesa } from '../../despesa'
import type { Fornecedor } from '../../fornecedores/tipos'
import { type ChaveTrocada, chaveTrocada, type DesdeQuando, type RegistroDaTroca } from '../chavesTrocadas'

type ContaAPagar = { despesa: Despesa & { criadoEm?: unknown }; fornecedor: Fornecedor }

async function desdeQuando(t: Transacao, raiz: string, contas: readonly ContaAPagar[]) {
  const dias = [...new Set(contas.flatMap(({ despesa }) => (despesa.aprovadoPor && despesa.aprovadoEm) || []))]
  const decisoes = dias.length
    ? await t.buscar<DecisaoDeAprovacao>(`${raiz}/aprovacoes_decisoes`, { filtros: [['dia', 'in', dias]] })
    : []
  const aprovadas = new Map(
    decisoes
      .filter(({ decisao }) => decisao === 'aprovado')
      .toSorted((a, b) => (a.em < b.em ? -1 : 1))
      .map(({ alvoId, em }) => [alvoId, em]),
  )
  return ({ id, aprovadoPor, aprovadoEm, criadoEm }: ContaAPagar['despesa']): DesdeQuando | null => {
    const daAprovacao =
      aprovadoPor && aprovadoEm && (aprovadas.get(id) ?? limitesDoPeriodo({ de: aprovadoEm, ate: aprovadoEm }).de)
    const instante = daAprovacao || paraISO(criadoEm)
    return instante ? { instante, aprovada: !!daAprovacao } : null
  }
}

/** Pela trilha, onde o servidor conta cada mudança de um fornecedor, diga a página o que disser. Uma por fornecedor. */
export async function trocasDesdeAAprovacao(
  t: Transacao,
  orgId: string,
  contas: readonly ContaAPagar[],
): Promise<ChaveTrocada[]> {
  const raiz = `orgs/${orgId}`
  const desde = await desdeQuando(t, raiz, contas)
  const comData = contas.flatMap(({ despesa, fornecedor }) => {
    const quando = desde(despesa)
    return quando ? { fornecedor, quando, ids: [fornecedor.id, despesa.fornecedorId || fornecedor.id] } : []
  })
  const aPrimeira = comData.map(({ quando }) => quando.instante).sort()[0]
  if (!aPrimeira) return []
  const registros = await t.buscar<RegistroDaTroca & { docId: string }>(`${raiz}/logs`, {
    filtros: [
      ['docId', 'in', [...new Set(comData.flatMap(({ ids }) => ids))]],
      ['quando', '>', aPrimeira],
    ],
  })
  const emOrdem = registros.toSorted((a, b) => (a.quando < b.quando ? -1 : 1))
  const trocadas = comData.flatMap(({ fornecedor, quando, ids }) => {
    const dele = emOrdem.filter(({ docId }) => ids.includes(docId))
    return chaveTrocada(fornecedor, quando, dele) ?? []
  })
  return [...mapaPorId(trocadas).values()]
}
