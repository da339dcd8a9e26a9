/*
 * Measures ratios instead of times: the same work over much data and over little, each with a
 * limit the ratio is held to. The reading of what is to be invoiced runs in memory, over contracts
 * made by `carteira`. Issuing runs against two servers of its own, seeded with the same contracts
 * and different amounts of unrelated invoices. Seeding comes before the measured calls, and the
 * connections close before the servers.
 */
import { nuvemComo } from '@ferramentas/base/nuvemComo'
import { abrirServidorProprio, type ServidorProprio } from '@ferramentas/base/servidorProprio'
import { DIA_DAS_MEDIDAS as hoje } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { memoriaDe } from '@ferramentas/medidas/memoria'
import { noServidor } from '@nuvem/cliente/funcoes'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { Lote } from '@nuvem/servidor/banco'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { planoDeEmissao } from '../central/planoDeEmissao'
import { lerServicosFiscais } from '../fiscal/lerServicosFiscais'
import type { Contrato, Fatura } from '../tipos'
import { calcularAFaturar, deslocarCompetencia } from './aFaturar'
import { AUDITORIA_PADRAO } from './configDaAuditoria'

const MESES = 26
const competencia = deslocarCompetencia(hoje, -1)

function carteira(quantos: number) {
  const contratos = Array.from(
    { length: quantos },
    (_, i): Contrato => ({
      id: `medido-${i}`,
      numero: `CT-${i}`,
      clienteId: `cliente-${i}`,
      empresaId: SERVICOS,
      status: 'Ativo',
      vigenciaInicio: '2020-01-01',
      diaVencimento: 10,
      valorMensalCentavos: 10_000_00,
      retencoes: { inssRetido: true },
    }),
  )
  // The newest invoice is of the month before `competencia`, so the month being measured is still
  // to be invoiced in every contract.
  const faturas = contratos.flatMap(({ id: contratoId, clienteId, empresaId }) =>
    Array.from(
      { length: MESES },
      (_, i): Fatura => ({
        id: `${contratoId}-${i}`,
        contratoId,
        clienteId,
        empresaId,
        status: 'Paga',
        valorCentavos: 10_000_00,
        competencia: deslocarCompetencia(competencia, -1 - i),
      }),
    ),
  )
  return { contratos, faturas }
}

function leituraCom(quantos: number) {
  // Built outside the returned function, so that the cost of making the contracts stays out of the
  // measure.
  const dados = {
    ...carteira(quantos),
    hoje,
    centralLigada: false,
    config: lerServicosFiscais(null),
    encerramentos: [],
    medicoes: [],
    empresas: [],
    clientes: [],
    postos: [],
  }
  return () => planoDeEmissao(calcularAFaturar(dados).itens, { ...dados, auditoria: AUDITORIA_PADRAO })
}

const VEZES = 21

/** Sempre os mesmos contratos a emitir, com o mesmo histórico: só muda quanto há em volta. */
async function emissorEntre(servidor: ServidorProprio, guardadas: number) {
  const { contratos, faturas } = carteira(500)
  const caminho = (colecao: string, id: string) => `${caminhoDaColecao(AMBIENTE_DE_DEMONSTRACAO, colecao)}/${id}`
  // 500 contracts × 26 months give exactly the 13,000 that the full server keeps; the other keeps
  // the last 100. The changed contratoId keeps them out of the history of the contracts being
  // issued.
  const deFora = faturas.slice(-guardadas).map(fatura => ({ ...fatura, contratoId: `outro-${fatura.contratoId}` }))
  for (const [colecao, registros] of [
    ['contratos', contratos],
    ['faturas', deFora],
  ] as const)
    for (let i = 0; i < registros.length; i += 500) {
      const lote = new Lote()
      // The id goes in the path and not in the data.
      for (const { id, ...dados } of registros.slice(i, i + 500)) lote.mesclar(caminho(colecao, id), dados)
      await servidor.semear(lote)
    }
  const nuvem = await nuvemComo(servidor, 'financeiro')
  const emitirFaturas = noServidor<typeof import('./servidor/emitirFaturas.funcao')>('emitirFaturas', { nuvem })
  async function emitir() {
    const justificativa = 'Primeira fatura do contrato.'
    // `pop` takes a different contract on each call, since a second invoice for the same month
    // would be refused; the 500 must outnumber the calls.
    const { resultados } = await emitirFaturas({
      itens: [{ tipo: 'contrato', contratoId: contratos.pop()!.id, competencia, justificativa }],
    })
    // Without this, a refusal would be measured as if it were an issue.
    if (resultados[0]?.estado !== 'criada') throw new Error(resultados[0]?.texto)
  }
  return { emitir, nuvem }
}

async function emitirUma(): Promise<number> {
  const servidores = [await abrirServidorProprio({ agora: hoje }), await abrirServidorProprio({ agora: hoje })] as const
  try {
    const cheio = await emissorEntre(servidores[0], 13_000)
    const vazio = await emissorEntre(servidores[1], 100)
    return await comparar(VEZES, cheio.emitir, vazio.emitir).finally(() =>
      Promise.all([cheio.nuvem.fechar(), vazio.nuvem.fechar()]),
    )
  } finally {
    await Promise.all(servidores.map(servidor => servidor.fechar()))
  }
}

export const medir: Medir = async () => {
  const grande = leituraCom(500)
  const pequena = leituraCom(50)
  // With ten times the contracts, linear work gives about 10 and passes under 12, while quadratic
  // work would give about 100.
  return [
    { nome: 'o que há a faturar, auditado: 500 contratos ÷ 50', valor: await comparar(9, grande, pequena), limite: 12 },
    { nome: 'a memória disso: 500 contratos ÷ 50', valor: memoriaDe(grande) / memoriaDe(pequena), limite: 12 },
    { nome: 'emitir uma fatura: com 13.000 a mais que os exemplos ÷ com 100', valor: await emitirUma(), limite: 1.5 },
  ]
}
