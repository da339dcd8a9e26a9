/*
 * Measures the road from a closed payroll to signed batches in a large company, stopping before
 * delivery. An in-memory server is filled with generated data, then the real actions generate and
 * approve the S-1200 events, and the queue's own planning and preparation put them into batches.
 * Signing is timed separately, so the results are mostly ratios that depend less on the machine. A
 * run returns its counters, total time and longest pause, which medir compares across sizes.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { cronometrar, type Medir } from '@ferramentas/medidas/medida'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { APROVADOS_POR_PEDIDO } from '@/cadastro/esocial/situacoes'
import type { Empresa } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { RUBRICAS_PADRAO, TABELA_DE_RUBRICAS_DO_SISTEMA } from '@/convencoes/rubricas/rubricasPadrao'
import type { Acervo } from '@/data/demonstracao/partes'
import { abrirCertificado } from '@/data/servidor/governo/abrirCertificado'
import { criarAssinador } from '@/data/servidor/governo/assinatura'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { abrirServidor } from '@/servidor'
import { montarAtor } from '@/sessao/permissoes/ator'
import { certificadoDeTeste } from '../governo/paraTestes'
import { prepararLote } from './prepararLote'
import { lotesDaVez } from './rodarAFila'
import { abrirVolta } from './volta'

/** Nem todos estão na folha: com este tanto saem uns 5.000 eventos. */
const PESSOAS = 7_000
const ORG = 'grande'
const RAIZ = `orgs/${ORG}`
const CADASTROS = ['empresas', 'funcionarios', 'config', 'ferias']

/**
 * Built by hand, since the actions are called without a signed-in session.
 */
const ator = montarAtor({
  conta: { uid: 'rh', email: 'rh@grande.example', tipo: 'pessoa', daEquipe: false, funcionarioId: null },
  orgId: ORG,
  perfil: { uid: 'rh', nome: 'RH', role: 'RH', ativo: true },
  grupos: [],
})

/** As do padrão para as verbas, e as da empresa para o que se lança à mão. */
const rubricasAceitas = (acervo: Acervo, empresaId: string) =>
  [
    ...acervo<RubricaDaEmpresa>('esocial_tabelas')
      .filter(linha => linha.empresaId === empresaId && linha.tipo === 'rubrica')
      .map(({ dados }) => ({ ...dados, verba: null })),
    ...RUBRICAS_PADRAO.map(dados => ({ ...dados, ideTabRubr: TABELA_DE_RUBRICAS_DO_SISTEMA })),
  ].map(dados => ({
    tipo: 'rubrica',
    empresaId,
    codigo: dados.codRubr,
    iniValid: '2020-01',
    noGoverno: 'aceita',
    dados,
  }))

/** Sem gatilhos: a fila não anda sozinha, e a medida para antes do envio. */
async function abrirComAFolha(acervo: Acervo) {
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const banco = servidor.banco.semGatilhos()
  for (const colecao of [...CADASTROS, FOLHA_COM_LINHAS.colecao, FOLHA_COM_LINHAS.linhas]) {
    // One write batch per collection spares a separate write for each record.
    const lote = banco.lote()
    for (const { id, ...dados } of acervo(colecao)) lote.gravar(`${RAIZ}/${colecao}/${id}`, dados)
    await banco.escrever(lote)
  }
  for (const { id } of acervo('empresas')) {
    await banco.gravar(`${RAIZ}/esocial_config/${id}`, { ambiente: 'falso' })
    for (const linha of rubricasAceitas(acervo, id))
      await banco.gravar(`${RAIZ}/esocial_tabelas/${id}_${linha.codigo}`, linha)
  }
  // The handle without triggers replaces the server's own, so whatever receives these meios also
  // leaves the queue still.
  return { ...servidor, banco }
}

async function daFolhaAosLotes(pessoas: number) {
  const acervo = await empresaGrande(pessoas)
  const meios = await abrirComAFolha(acervo)
  const empresas = acervo<Empresa>('empresas')
  // Sorted as text, so the last one is the latest month when written year first.
  const competencia = acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao)
    .map(folha => folha.competencia)
    .sort()
    .at(-1)
  const { pfxBase64, senha } = certificadoDeTeste(empresas[0]!.cnpj)
  const assinador = criarAssinador(abrirCertificado(Buffer.from(pfxBase64, 'base64'), senha, empresas[0]!))
  const conta = { eventos: 0, assinando: 0 }
  // Signing is synchronous, so the time between the two readings holds no other work. The count
  // also tells how many events reached a batch.
  const assinar = (xml: string) => {
    const inicio = performance.now()
    const assinado = assinador(xml)
    conta.assinando += performance.now() - inicio
    conta.eventos++
    return assinado
  }
  const { default: esocialAcao } = await import('../esocialAcao.funcao')
  const pedir = async (pedido: object) => {
    const resposta = await esocialAcao.executar(pedido as never, { ...meios, ator } as unknown as Contexto as never)
    if (!resposta.ok) throw new Error(resposta.motivo)
  }

  // Its histogram is in nanoseconds, hence the division by 1e6 at the end to match the
  // milliseconds of performance.now().
  const pausas = monitorEventLoopDelay()
  pausas.enable()
  const total = await cronometrar(async () => {
    for (const { id } of empresas) await pedir({ acao: 'gerarMes', empresaId: id, competencia })
    const rascunhos = meios.banco.paginas(
      `${RAIZ}/esocial_eventos`,
      { filtros: [['codigo', '==', 'S-1200']] },
      APROVADOS_POR_PEDIDO,
    )
    // The filter looks at codigo, which approval does not change, so approved events do not drop
    // out of the query while its pages are being read.
    for await (const pagina of rascunhos) await pedir({ acao: 'aprovar', eventoIds: pagina.map(({ id }) => id) })
    const volta = abrirVolta(meios, ORG)
    for (const plano of await lotesDaVez(volta)) {
      // The connector is copied with assinar replaced, which puts the test certificate and the
      // stopwatch in place of its own signing.
      const conector = { ...(await volta.conector(plano[0]!)), assinar }
      await volta.naMesa(mesa => prepararLote(mesa, plano, conector))
    }
  })
  pausas.disable()
  await meios.fechar()
  // Guards against a quick result that measured nothing: with 7,000 people, fewer than 3,500
  // signed events stop the run.
  if (conta.eventos < pessoas / 2) throw new Error(`De ${pessoas} pessoas, só ${conta.eventos} chegaram a um lote.`)
  return { ...conta, total, maiorPausa: pausas.max / 1e6 }
}

export const medir: Medir = async () => {
  // Warm-up, its result dropped, so that module loading and compilation do not weigh on the small
  // run and flatter the ratio between sizes.
  await daFolhaAosLotes(100)
  const pequena = await daFolhaAosLotes(PESSOAS / 10)
  const grande = await daFolhaAosLotes(PESSOAS)
  const nome = `${grande.eventos} S-1200, da folha fechada aos lotes assinados`
  // The first ratio allows twice the signing time again for everything else. The second compares
  // 7,000 people with 700: strictly linear work gives about 10, so 12 leaves a little room while
  // quadratic growth would approach 100. In the third, a pause of 600 ms in a total of 12,000 ms
  // is exactly 5%.
  return [
    { nome: `${nome} ÷ só assiná-los`, valor: grande.total / grande.assinando, limite: 3 },
    { nome: `${nome} ÷ um décimo deles`, valor: grande.total / pequena.total, limite: 12 },
    {
      nome: `${nome}: a maior espera dos outros pedidos, em % do total`,
      valor: (100 * grande.maiorPausa) / grande.total,
      limite: 5,
    },
  ]
}
