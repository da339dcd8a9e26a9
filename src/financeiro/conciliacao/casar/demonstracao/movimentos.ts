/*
 * Turns the acervo's settled invoices, expenses and transfers into one dated list of bank
 * movements. Event invoices and remittance Pix are first shaped as ordinary titles, so they follow
 * the same path as the rest. Each settlement then yields a signed movement, transfers are added,
 * and the merged list is sorted by date before it gets its ids and final memo text.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { Acervo } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { normalizarTexto } from '@/data/texto/basico'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'
import type { Fatura } from '@/faturamento/tipos'
import { contaDeExemplo } from '../../../contas/demonstracao'
import type { Transferencia } from '../../../contas/tipos'
import { ehOArquivoInteiro, pixDasRemessas, remessaDoPix } from '../pixDasRemessas'
import type { Titulo, Titulos, TransacaoDoExtrato } from '../tipos'
import { baixasDoTitulo, ehDosEventos, tituloCancelado, todosOsTitulos } from '../titulo'

export type Origem = Titulo | { lado: 'transferencia'; registro: Transferencia }

/** O que as casas pagaram, e os arquivos das diárias: inteiros, se o banco os debitou de uma vez. */
function titulosDosEventos(acervo: Acervo): Titulos {
  const pix = pixDasRemessas(
    acervo<RemessaDeEvento>('eventos_remessas'),
    acervo<DiariaDeEvento>('eventos_presencas'),
    acervo<Empresa>('empresas'),
  )
  // A remittance debited as a whole file must not also appear through its separate Pix, or the
  // same money would leave twice. Separate Pix stay only for remittances without a whole-file
  // entry.
  const inteiros = new Set(pix.filter(ehOArquivoInteiro).map(({ id }) => remessaDoPix(id).remessaId))
  return {
    faturas: acervo<FaturaDeEvento>('eventos_faturas').map(faturaDeEventoComoFatura),
    despesas: pix.filter(um => ehOArquivoInteiro(um) || !inteiros.has(remessaDoPix(um.id).remessaId)),
  }
}

export interface Movimento extends Omit<TransacaoDoExtrato, 'tipo'> {
  /**
   * Empty string when a settlement names no account and its title isn't from the events.
   */
  contaId: string
  origem?: Origem
}

/** Tudo o que passou pelos bancos desde um dia, com o histórico que o banco escreveria. */
export function movimentosDesde(desde: Dia, acervo: Acervo): Movimento[] {
  const clientes = mapaPorId(
    ['clientes', 'eventos_clientes'].flatMap(colecao => acervo<{ id: string; nome: string }>(colecao)),
  )
  // An unknown client leaves the name blank; an expense without a supplier name falls back to its
  // description.
  const memoDe = ({ lado, registro }: Titulo) =>
    lado === 'fatura'
      ? `Pix recebido ${clientes.get(registro.clienteId)?.nome ?? ''}`
      : `Pagamento ${registro.fornecedorNome || registro.descricao}`
  const dosEventos = titulosDosEventos(acervo)
  const titulos = todosOsTitulos({
    faturas: [...acervo<Fatura>('faturas'), ...dosEventos.faturas],
    despesas: [...acervo<Despesa>('despesas'), ...dosEventos.despesas],
  })
  // The date filter applies to each settlement, not to the title, so a title paid in two parts may
  // contribute only the later one. Money from invoices is positive, from expenses negative.
  const baixas = titulos.flatMap(titulo =>
    (tituloCancelado(titulo.registro) ? [] : baixasDoTitulo(titulo))
      .filter(({ em }) => em >= desde)
      .map(({ em, valorCentavos, contaBancariaId }) => ({
        // O dinheiro dos eventos só diz de que empresa é.
        contaId:
          contaBancariaId ?? (ehDosEventos(titulo.registro) ? contaDeExemplo(titulo.registro.empresaId ?? '') : ''),
        data: em,
        memo: memoDe(titulo),
        origem: titulo,
        valorCentavos: titulo.lado === 'fatura' ? valorCentavos : -valorCentavos,
      })),
  )
  // One transfer of 50000 becomes -50000 in the source account and 50000 in the destination, both
  // pointing to the same record.
  const transferencias = acervo<Transferencia>('transferencias').flatMap(registro => {
    const { em: data, valorCentavos, deContaId, paraContaId, canceladaEm } = registro
    const origem = { lado: 'transferencia', registro } as const
    if (canceladaEm || data < desde) return []
    return [
      { contaId: deContaId, data, valorCentavos: -valorCentavos, memo: 'Transferência enviada', origem },
      { contaId: paraContaId, data, valorCentavos, memo: 'Transferência recebida', origem },
    ]
  })
  // Sorting must come before numbering, since the fitid joins the day and the position in the
  // whole list: index 7 on 2024-03-05 gives 2024030500007. An earlier start day can therefore
  // change the ids of later movements.
  return [...baixas, ...transferencias]
    .sort((a, b) => a.data.localeCompare(b.data))
    .map((movimento, i) => ({
      ...movimento,
      fitid: `${movimento.data.replaceAll('-', '')}${String(i).padStart(5, '0')}`,
      memo: normalizarTexto(movimento.memo).toUpperCase().slice(0, 60),
    }))
}
