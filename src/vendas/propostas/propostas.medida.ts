/*
 * Compares the time to open a list of 1,000 sent proposals with the time for 1,000 drafts. It
 * starts an in-memory server, seeds both statuses from the demonstration data, signs in with a
 * client over WebSocket and times the two queries against each other. Seeding has to finish before
 * the first read, and the client closes before the server it is connected to.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { colecaoPorCaminho, consulta, lerConsulta, limitar, onde } from '@nuvem/cliente/banco'
import { criarNuvem, guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { WebSocket } from 'ws'
import { gerarDemonstracao } from '@/plataforma/servidor/demonstracao/gerar'
import { abrirServidor } from '@/servidor'
import { criarAmbiente } from '@/sessao/servidor/ambientes'

const AMBIENTE = 'propostas'
const QUANTAS = 1_000
const ADMIN = { nome: 'Administrador', email: 'admin@propostas.example', senha: 'senha das medidas' }

/** A enviada leva o papel, a apresentação e os textos do dia; a lista não os pode pagar. */
export const medir: Medir = async () => {
  const exemplos = [...(await gerarDemonstracao('2026-03-02')).values()]
    .flat()
    .filter(({ colecao }) => colecao === 'propostas')
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  await criarAmbiente(servidor, { id: AMBIENTE, nome: 'Propostas' }, ADMIN)
  for (const status of ['Enviada', 'Rascunho']) {
    const deste = exemplos.filter(({ dados }) => dados.status === status)
    const lote = servidor.banco.lote()
    for (let i = 0; i < QUANTAS; i++)
      lote.criar(`orgs/${AMBIENTE}/propostas/${status}-${i}`, deste[i % deste.length]!.dados)
    await servidor.banco.semGatilhos().escrever(lote)
  }
  const nuvem = criarNuvem({
    endereco: servidor.endereco,
    disco: null,
    guardados: { aparelho: guardadorNaMemoria(), sessao: guardadorNaMemoria() },
    criarSoquete: url => new WebSocket(url),
  })
  await nuvem.autenticacao.entrar(ADMIN.email, ADMIN.senha)
  const lista = colecaoPorCaminho(nuvem.banco, 'orgs', AMBIENTE, 'propostas_em_lista')
  // Uma consulta que acabou de se fechar responde na hora: cada vez, outro limite.
  let vez = 0
  // Returns a function so that ++vez runs at each reading, not once per status. Both statuses
  // share the counter, giving limits of 1001, 1002 and so on, which stay above the 1,000 seeded
  // rows and so never cut the list.
  const abrir = (status: string) => () =>
    lerConsulta(consulta(lista, onde('status', '==', status), limitar(QUANTAS + ++vez)))
  const valor = await comparar(15, abrir('Enviada'), abrir('Rascunho'))
  await nuvem.fechar()
  await servidor.fechar()
  return { nome: 'abrir a lista de 1.000 propostas enviadas ÷ a de 1.000 rascunhos', valor, limite: 1.5 }
}
