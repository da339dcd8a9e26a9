/*
 * Measures whether the portal slows down as the company grows, by timing the same calls on a large
 * and a small server and comparing them. Each server is filled with people and old closed
 * requests, then opened by two sessions: an employee reading their own parts and the HR user
 * reading the queue of open requests. The results are ratios, so they depend less on how fast the
 * machine is.
 */
import { nuvemComo } from '@ferramentas/base/nuvemComo'
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { comparar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { abrirComMuitaGente } from '@ferramentas/medidas/muitaGente'
import { colecaoPorCaminho, consulta, lerConsulta, onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { Lote } from '@nuvem/servidor/banco'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'

const DA_PESSOA = [
  'portal_pessoas',
  'contracheques',
  'documentos_publicados',
  'turnos',
  'ferias',
  'ocorrencias',
  'pontos',
  'almox_posses',
  'ativos',
  'assinaturas',
]
const PEDIDOS_POR_MES = 500
/**
 * As many as a month holds, so each month fills exactly one batch: 24 months make 12,000 requests
 * in 24 batches.
 */
const PEDIDOS_POR_COMMIT = 500
const VEZES = 15
const PEDIDOS = `orgs/${AMBIENTE_DE_DEMONSTRACAO}/portal_pedidos`

/** As batidas de um mês inteiro de milhares de pessoas levariam minutos a guardar, e as de três dias medem o mesmo. */
const serve = (colecao: string, { data }: Record<string, unknown>): boolean =>
  colecao !== 'pontos' || String(data) >= '2026-11-28'

async function encerrarPedidos(servidor: ServidorProprio, meses: number): Promise<void> {
  for (let i = 0; i < meses * PEDIDOS_POR_MES; i += PEDIDOS_POR_COMMIT) {
    const lote = new Lote()
    // The number runs on across batches, so no request overwrites another. All are closed, which
    // makes them weight that the queue's query has to leave out.
    for (let n = i; n < i + PEDIDOS_POR_COMMIT; n++)
      lote.gravar(`${PEDIDOS}/antigo-${n}`, {
        funcionarioId: `pessoa-${n}`,
        tipo: 'duvida',
        estado: 'resolvido',
        aberto: false,
        criadoEm: '2025-01-01T12:00:00.000Z',
      })
    // Waiting here keeps one batch in flight at a time.
    await servidor.semear(lote)
  }
}

async function abrir(pessoas: number, meses: number) {
  const servidor = await abrirComMuitaGente(DA_PESSOA, pessoas, serve)
  await encerrarPedidos(servidor, meses)
  const [portal, rh] = await Promise.all([nuvemComo(servidor, 'portal'), nuvemComo(servidor, 'rh')])
  const ler = noServidor<typeof import('./servidor/portalMeu.funcao')>('portalMeu', { nuvem: portal })
  const fila = consulta(colecaoPorCaminho(rh.banco, PEDIDOS), onde('aberto', '==', true))
  // Each entry yields a function to be timed, and a refused part or an empty queue throws, so a
  // quick failure cannot pass for a good time. Closing ends both sessions before the server they
  // talk to.
  return {
    parte: (acao: 'resumo' | 'documentos' | 'ponto') => async () => {
      if (!(await ler({ acao })).ok) throw new Error(`A parte "${acao}" não respondeu.`)
    },
    fila: async () => {
      if (!(await lerConsulta(fila)).docs.length) throw new Error('A fila veio vazia.')
    },
    fechar: () => Promise.all([portal.fechar(), rh.fechar()]).then(() => servidor.fechar()),
  }
}

/** No dia do pagamento todos abrem o portal juntos: o que um vê não pode pesar com quantos são. */
export const medir: Medir = async () => {
  // People grow 10 times and requests 24 times between the two, while the limit allows the large
  // one at most 1.5 times the small one's time, such as 30 ms against 20 ms.
  const grande = await abrir(5_000, 24)
  const pequeno = await abrir(500, 1)
  try {
    const medidas: Medida[] = []
    // The parts are measured one after another, so they do not compete with each other for the
    // same server.
    for (const acao of ['resumo', 'documentos', 'ponto'] as const)
      medidas.push({
        nome: `portal, "${acao}" de uma pessoa: entre 5.000 ÷ entre 500`,
        valor: await comparar(VEZES, grande.parte(acao), pequeno.parte(acao)),
        limite: 1.5,
      })
    medidas.push({
      nome: 'fila dos pedidos do portal: com dois anos de pedidos ÷ com um mês',
      valor: await comparar(VEZES, grande.fila, pequeno.fila),
      limite: 1.5,
    })
    // The return sits inside the try so that both servers are closed whether the measuring ends
    // well or throws.
    return medidas
  } finally {
    await Promise.all([grande.fechar(), pequeno.fechar()])
  }
}
