/*
 * Checks both sides of the memory of former names: that the server can gather them for each
 * person, and that client sessions can't reach them. Names are changed through the server and, in
 * the second test, also from an RH page. Both tests share one server, so history left by the first
 * is still there in the second.
 */
import {
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  lerConsulta,
  lerDocumento,
  onde,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { tabelaDeAcesso } from '@/acesso'
import { nomesDeAntes } from './nomesDeAntes'

const servidor = await abrirServidorDosTestes()
const { banco, gatilhos } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const rh = await abrirPagina(servidor, 'RH')

/**
 * The writes go one after another, because each name becomes the former one of the next: three
 * names leave two to remember.
 */
async function chamar(id: string, ...nomes: string[]) {
  for (const nome of nomes) await banco.mesclar(`${RAIZ}/funcionarios/${id}`, { nome })
}

test('lembram-se todos os nomes de cada um, também o de antes de um erro e o da ficha que se juntou', async () => {
  await chamar('maria', 'Maria Lima', 'Maria Sliva', 'Maria Silva')
  // Only capitals and an accent differ here, and 'joao' is absent from the result: that is not
  // another name.
  await chamar('joao', 'JOAO REIS', 'João Reis')
  await chamar('bia', 'Bia Souza')
  await chamar('repetida', 'Bia Nunes', 'Bia Dias')
  const naFicha = noServidor<typeof import('./fichaDeColaborador.funcao')>('fichaDeColaborador', rh)
  // After the joining, 'Bia Dias' counts as a former name too: it was the current one of the
  // record that left. 'Bia Souza' does not, being the name still in use.
  await naFicha({ orgId: AMBIENTE_DE_TESTE, acao: 'juntar', manterId: 'bia', sairId: 'repetida' })
  expect([...(await nomesDeAntes(banco, AMBIENTE_DE_TESTE))]).toEqual([
    ['maria', ['Maria Lima', 'Maria Sliva']],
    ['bia', ['Bia Nunes', 'Bia Dias']],
  ])
})

test('o nome de antes não fica em nada que um colega possa ler', async () => {
  await chamar('caio', 'Carla Prado')
  await atualizarDocumento(documentoPorCaminho(rh.banco, RAIZ, 'funcionarios', 'caio'), { nome: 'Caio Prado' })
  await gatilhos.esperar()
  const ondeEsta: string[] = []
  // Only plain collection names are searched, without subpaths or wildcards. Looking in the
  // serialised text finds the name at whatever depth it is.
  for (const colecao of Object.keys(tabelaDeAcesso).filter(nome => !/[/*]/.test(nome)))
    if (JSON.stringify(await banco.buscar(`${RAIZ}/${colecao}`)).includes('Carla')) ondeEsta.push(colecao)
  // O registro de atividades é só do Admin.
  expect(ondeEsta.sort()).toEqual(['funcionarios_historico', 'logs'])

  // Any entry will do: its id makes the direct read below aim at a document that exists.
  const [entrada] = await banco.buscar(`${RAIZ}/funcionarios_historico`, { limite: 1 })
  for (const papel of Object.keys(servidor.uids) as PapelDeTeste[]) {
    const pagina = await abrirPagina(servidor, papel)
    const historico = colecaoPorCaminho(pagina.banco, RAIZ, 'funcionarios_historico')
    // A list, a search by the name itself and a direct read are separate ways in, and each must be
    // refused to every role, Admin included. Only the logs are open to Admin.
    const pedidos = [
      lerConsulta(historico),
      lerConsulta(consulta(historico, onde('nomeAnterior', '==', 'Carla Prado'))),
      lerDocumento(documentoPorCaminho(pagina.banco, RAIZ, 'funcionarios_historico', entrada!.id)),
      ...(papel === 'Admin' ? [] : [lerConsulta(colecaoPorCaminho(pagina.banco, RAIZ, 'logs'))]),
    ]
    await Promise.all(pedidos.map(pedido => expect(pedido, papel).rejects.toMatchObject({ code: 'permission-denied' })))
  }
})
