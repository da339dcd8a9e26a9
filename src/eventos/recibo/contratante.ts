import type { Empresa } from '@/cadastro/tipos'
import { emLista } from '@/data/texto/basico'
import { formatarCnpj, limparDocumento } from '@/data/texto/documento'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

interface Pedido<E> {
  /** As diárias que entram no recibo. */
  marcadas: readonly Pick<PresencaDeEvento, 'pagamento' | 'remessaId'>[]
  remessas: readonly Pick<RemessaDeEvento, 'id' | 'cnpjPagador'>[]
  /** As que quem emite pode ver: a que pagou pode não estar entre elas. */
  empresas: readonly E[]
  escolhida: string
  /** A que responde pelo que ainda não se pagou. */
  emissora: E | null
}

/** A empresa que pagou as diárias; quando quem emite não a vê, nenhuma outra passa por ela. */
export function contratanteDoRecibo<E extends Pick<Empresa, 'id' | 'nome' | 'cnpj'>>({
  marcadas,
  remessas,
  empresas,
  escolhida,
  emissora,
}: Pedido<E>): { empresa: E | null; aviso: string } {
  const pagas = new Set(marcadas.flatMap(p => (p.pagamento === 'pago' && p.remessaId ? [p.remessaId] : [])))
  const pagadores = new Set(remessas.flatMap(({ id, cnpjPagador }) => (pagas.has(id) && cnpjPagador) || []))
  const pagaram = empresas.filter(({ cnpj }) => pagadores.has(limparDocumento(cnpj)))
  const deFora = [...pagadores].filter(pagador => !pagaram.some(({ cnpj }) => limparDocumento(cnpj) === pagador))
  const quem = [...pagaram.map(({ nome }) => nome), ...deFora.map(cnpj => `a empresa de CNPJ ${formatarCnpj(cnpj)}`)]
  const varias = quem.length > 1 && `As diárias marcadas foram pagas por ${emLista(quem)}: emita um recibo de cada.`
  const outra = `Quem pagou foi ${quem[0]}, que não está entre as que você vê: peça o recibo a quem a vê.`
  const empresa = empresas.find(({ id }) => id === escolhida) ?? pagaram[0] ?? (deFora.length ? null : emissora)
  const nenhuma = !empresa && empresas.length > 0 && 'Escolha em nome de que empresa sai o recibo.'
  return { empresa, aviso: varias || (deFora.length ? outra : nenhuma || '') }
}
