/*
 * Measures two costs of billing: how the panel's calculations grow with the number of contracts,
 * and how much script one key press runs in the invoice search. The first works on invoices built
 * in memory; the second writes the same kind of invoices to a server of its own and types in a
 * real page. medir returns both results, each with its limit.
 */
import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { naPagina, scriptPorTecla } from '@ferramentas/medidas/naPagina'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { Lote } from '@nuvem/servidor/banco'
import { proximaCompetencia } from '@/data/calendario/dias'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import type { Contrato } from '../tipos'
import { vencidoPorSituacao } from './andamentoDaCobranca'
import { cartoesDaCompetencia } from './painel/cartoesDaCompetencia'
import { faturadoPorEmpresa, maioresClientes, pontePrevistoFaturado, serieDeDozeMeses } from './painel/mesDoPainel'
import { carteiraContratada, movimentoDaReceitaRecorrente } from './painel/receitaContratada'
import { fatura, linha, retendo } from './paraTestes'
import { ultimosMeses } from './periodoDaCentral'
import { agingNaData, dsoNaData } from './recebiveis'

const hoje = DIA_DAS_MEDIDAS
const competencia = '2026-10'

/**
 * Each contract has its own client, so rankings by client grow along with the number of contracts.
 */
const contratosDeMedida = (quantos: number): Contrato[] =>
  Array.from({ length: quantos }, (_, i) => ({
    id: `medido-${i}`,
    numero: `CT-${i}`,
    clienteId: `cliente-${i}`,
    valorMensalCentavos: 100_000,
    vigenciaFim: '2028-06-30',
  }))

/** Vinte e seis meses de cada contrato; as dos três últimos continuam em aberto. */
const faturasDe = ({ id, clienteId }: Contrato, ordem: number) =>
  ultimosMeses(competencia, 26).map((mes, i) => {
    const dataEmissao = `${proximaCompetencia(mes)}-01`
    const em = `${proximaCompetencia(mes)}-10`
    // The receipt of 89,000 is the contract's 100,000 less the 11,000 given to retendo. Numbers do
    // not repeat: contract 2 starts at 10,000 + 2 × 26 = 10,052, right after contract 1 ends at
    // 10,051.
    return fatura(`${id}-${mes}`, {
      ...retendo(11_000),
      ...(i < 23 && { status: 'Paga', dataPagamento: em, recebimentos: [{ em, valorCentavos: 89_000 }] }),
      numero: String(10_000 + ordem * 26 + i),
      descricao: `Vigilância da unidade ${ordem}`,
      contratoId: id,
      clienteId,
      competencia: mes,
      dataEmissao,
      dataVencimento: em,
    })
  })

/**
 * The data is built here, outside the returned function, so calling that function repeats the
 * calculations and not the setup.
 */
function painelCom(quantos: number) {
  const contratos = contratosDeMedida(quantos)
  const faturas = contratos.flatMap(faturasDe)
  const itens = contratos.map(({ id }) => linha(id, { competencia }))
  const painel = { competencia, hoje, faturas, resultado: { itens, porCompetencia: [] } }
  return () => [
    cartoesDaCompetencia(painel),
    pontePrevistoFaturado(painel),
    serieDeDozeMeses(painel),
    agingNaData(faturas, hoje),
    dsoNaData(faturas, competencia, hoje),
    maioresClientes(faturas, competencia),
    faturadoPorEmpresa(faturas, competencia),
    vencidoPorSituacao(faturas, new Map(), hoje),
    movimentoDaReceitaRecorrente(contratos, competencia),
    carteiraContratada(contratos, hoje),
  ]
}

async function piorTecla(): Promise<number> {
  const servidor = await abrirServidorProprio({ agora: hoje })
  // 500 contracts times 26 months give the 13,000 invoices, written in one batch of 26 per
  // contract.
  for (const doContrato of contratosDeMedida(500).map(faturasDe)) {
    const lote = new Lote()
    // The id goes in the document path and is left out of the stored fields.
    for (const { id, ...dados } of doContrato)
      lote.mesclar(`${caminhoDaColecao(AMBIENTE_DE_DEMONSTRACAO, 'faturas')}/${id}`, dados)
    await servidor.semear(lote)
  }
  return naPagina(servidor, 'financeiro', async pagina => {
    await pagina.goto('/app/faturamento-faturas')
    // Typing must wait for the full list. The pattern wants at least six digits or dots, so
    // "13.000" passes and "9.999" does not.
    await pagina.getByText(/^Mostrando [\d.]{6,} de/).waitFor({ timeout: 120_000 })
    await pagina.getByPlaceholder(/^Número,/).focus()
    // The text matches the descricao made in faturasDe, and contract 123 exists among the 500.
    return scriptPorTecla(pagina, 'unidade 123')
  })
}

/**
 * Ten times the contracts at linear cost gives a ratio near 10, so 12 leaves little room for
 * faster growth.
 */
export const medir: Medir = async () => [
  {
    nome: 'o painel do faturamento: 500 contratos ÷ 50',
    valor: await comparar(7, painelCom(500), painelCom(50)),
    limite: 12,
  },
  { nome: 'ms de script da pior tecla, na busca entre 13.000 faturas', valor: await piorTecla(), limite: 16 },
]
