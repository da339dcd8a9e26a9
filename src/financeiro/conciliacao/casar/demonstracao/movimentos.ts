import type { Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { Acervo } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { normalizarTexto } from '@/data/texto/basico'
import type { Fatura } from '@/faturamento/tipos'
import { faturaDeEventoComoFatura } from '@/noites/faturas/faturaDeEventoComoFatura'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '@/noites/tipos'
import { contaDeExemplo } from '../../../contas/demonstracao'
import type { Transferencia } from '../../../contas/tipos'
import type { Despesa } from '../../../despesa'
import { ehOArquivoInteiro, pixDasRemessas, remessaDoPix } from '../pixDasRemessas'
import type { ColecaoDoTitulo, Titulo, Titulos, TransacaoDoExtrato } from '../tipos'
import { baixasDoTitulo, comASuaColecao, ehDosEventos, LADO_DA_COLECAO, tituloCancelado } from '../titulo'

export type Origem =
  { colecao: ColecaoDoTitulo; titulo: Titulo } | { colecao: 'transferencias'; registro: Transferencia }

/** O que as casas pagaram, e os arquivos das diárias: inteiros, se o banco os debitou de uma vez. */
function titulosDosEventos(acervo: Acervo): Titulos {
  const pix = pixDasRemessas(
    acervo<RemessaDeEvento>('eventos_remessas'),
    acervo<DiariaDeEvento>('eventos_presencas'),
    acervo<Empresa>('empresas'),
  )
  const inteiros = new Set(pix.filter(ehOArquivoInteiro).map(({ id }) => remessaDoPix(id).remessaId))
  return {
    faturas: acervo<FaturaDeEvento>('eventos_faturas').map(faturaDeEventoComoFatura),
    despesas: pix.filter(um => ehOArquivoInteiro(um) || !inteiros.has(remessaDoPix(um.id).remessaId)),
  }
}

export interface Movimento extends Omit<TransacaoDoExtrato, 'tipo'> {
  contaId: string
  origem?: Origem
}

/** Tudo o que passou pelos bancos desde um dia, com o histórico que o banco escreveria. */
export function movimentosDesde(desde: Dia, acervo: Acervo): Movimento[] {
  const clientes = mapaPorId(
    ['clientes', 'eventos_clientes'].flatMap(colecao => acervo<{ id: string; nome: string }>(colecao)),
  )
  const memoDe = (colecao: ColecaoDoTitulo, titulo: Titulo) =>
    LADO_DA_COLECAO[colecao] === 'fatura'
      ? `Pix recebido ${clientes.get((titulo as Fatura).clienteId)?.nome ?? ''}`
      : `Pagamento ${(titulo as Despesa).fornecedorNome || titulo.descricao}`
  const dosEventos = titulosDosEventos(acervo)
  const titulos = comASuaColecao({
    faturas: [...acervo<Fatura>('faturas'), ...dosEventos.faturas],
    despesas: [...acervo<Despesa>('despesas'), ...dosEventos.despesas],
  })
  const baixas = titulos.flatMap(([colecao, titulo]) =>
    (tituloCancelado(titulo) ? [] : baixasDoTitulo(LADO_DA_COLECAO[colecao], titulo))
      .filter(({ em }) => em >= desde)
      .map(({ em, valorCentavos, contaBancariaId }) => ({
        // O dinheiro dos eventos só diz de que empresa é.
        contaId: contaBancariaId ?? (ehDosEventos(titulo) ? contaDeExemplo(titulo.empresaId ?? '') : ''),
        data: em,
        memo: memoDe(colecao, titulo),
        origem: { colecao, titulo },
        valorCentavos: LADO_DA_COLECAO[colecao] === 'fatura' ? valorCentavos : -valorCentavos,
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
