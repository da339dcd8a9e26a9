import type { Dia } from '@/data/calendario/dias'
import type { Acervo } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { normalizarTexto } from '@/data/texto/basico'
import type { Fatura } from '@/faturamento/tipos'
import type { Transferencia } from '../../../contas/tipos'
import type { Despesa } from '../../../despesa'
import type { ColecaoDoTitulo, Titulo, TransacaoDoExtrato } from '../tipos'
import { baixasDoTitulo, comASuaColecao, LADO_DA_COLECAO, tituloCancelado } from '../titulo'

export type Origem =
  { colecao: ColecaoDoTitulo; titulo: Titulo } | { colecao: 'transferencias'; registro: Transferencia }

export interface Movimento extends Omit<TransacaoDoExtrato, 'tipo'> {
  contaId: string
  origem?: Origem
}

/** Tudo o que passou pelos bancos desde um dia, com o histórico que o banco escreveria. */
export function movimentosDesde(desde: Dia, acervo: Acervo): Movimento[] {
  const clientes = mapaPorId(acervo<{ id: string; nome: string }>('clientes'))
  const memoDe = (colecao: ColecaoDoTitulo, titulo: Titulo) =>
    colecao === 'faturas'
      ? `Pix recebido ${clientes.get((titulo as Fatura).clienteId)?.nome ?? ''}`
      : `Pagamento ${(titulo as Despesa).fornecedorNome || titulo.descricao}`
  const titulos = comASuaColecao({ faturas: acervo<Fatura>('faturas'), despesas: acervo<Despesa>('despesas') })
  const baixas = titulos.flatMap(([colecao, titulo]) =>
    (tituloCancelado(titulo) ? [] : baixasDoTitulo(LADO_DA_COLECAO[colecao], titulo))
      .filter(({ em }) => em >= desde)
      .map(({ em, valorCentavos, contaBancariaId }) => ({
        contaId: contaBancariaId ?? '',
        data: em,
        memo: memoDe(colecao, titulo),
        origem: { colecao, titulo },
        valorCentavos: colecao === 'faturas' ? valorCentavos : -valorCentavos,
      })),
  )
  const transferencias = acervo<Transferencia>('transferencias').flatMap(registro => {
    const { em: data, valorCentavos, deContaId, paraContaId, canceladaEm } = registro
    const origem = { colecao: 'transferencias', registro } as const
    if (canceladaEm || data < desde) return []
    return [
      { contaId: deContaId, data, valorCentavos: -valorCentavos, memo: 'Transferência enviada', origem },
      { contaId: paraContaId, data, valorCentavos, memo: 'Transferência recebida', origem },
    ]
  })
  return [...baixas, ...transferencias]
    .sort((a, b) => a.data.localeCompare(b.data))
    .map((movimento, i) => ({
      ...movimento,
      fitid: `${movimento.data.replaceAll('-', '')}${String(i).padStart(5, '0')}`,
      memo: normalizarTexto(movimento.memo).toUpperCase().slice(0, 60),
    }))
}
