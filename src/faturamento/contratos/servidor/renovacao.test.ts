/*
 * Follows a single posto, "sitio", as the contract "era" gives way to another one that continues
 * the service at the same place. Contracts and encerramentos are written through helpers that wait
 * for the triggers, so the order of the writes is part of what is tested. deQuem then reads which
 * contract held the posto on the eve of a day and on the day itself. Handovers dated in the future
 * go through the routine, whose last run is set by hand.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { abertoNoDia, postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { type Dia, mesAnterior, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { postosDaMedicao } from '../../medir/montarMedicao'
import type { Contrato } from '../../tipos'

const servidor = await abrirServidorDosTestes()
const { banco, gatilhos, rotinas } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Unlike COMECO, this is a bare month. For 2025-03, COMECO is 2025-03-01 and VESPERA 2025-02-28.
 */
const ESTE_MES = hoje().slice(0, 7)
const COMECO: Dia = `${ESTE_MES}-01`
const VESPERA = somarDias(COMECO, -1)
const MES_QUE_VEM: Dia = `${proximaCompetencia(ESTE_MES)}-01`
const CITA = { enderecos: [{ postoId: 'sitio' }] }

/**
 * Waiting after every write lets the next one find the postos already settled; direct calls to
 * banco.atualizar need their own wait.
 */
const guardar = async (caminho: string, dados: object) => {
  await banco.gravar(`${RAIZ}/${caminho}`, dados)
  await gatilhos.esperar()
}
const contrato = (id: string, dados: Partial<Contrato>) =>
  guardar(`contratos/${id}`, { numero: id, clienteId: 'c', status: 'Ativo', vigenciaInicio: '2025-01-01', ...dados })
const lerSitio = async () => (await banco.ler<Posto>(`${RAIZ}/postos/sitio`))!
/** De que contrato o posto era na véspera deste mês, e de que contrato é desde ele. */
async function deQuem(dia = COMECO) {
  const posto = await lerSitio()
  return [somarDias(dia, -1), dia].map(um => naData(posto, um).contratoId)
}

beforeEach(async () => {
  for (const colecao of ['postos', 'contratos', 'contratos_encerramentos'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  // The posto names "era" before that contract exists, so a test can create the two contracts in
  // whichever order it needs.
  await guardar('postos/sitio', { nome: 'Sítio', clienteId: 'c', contratoId: 'era', status: 'Ativo' })
})

// Each row gives the changes to "era", the changes to "novo", and the contract expected on the eve
// and on the first of the month. The handover needs the old contract to have ended, the same
// client, and the posto among the new one's enderecos.
test.each<[string, Partial<Contrato>, Partial<Contrato>, string[]]>([
  ['o dele acabou na véspera', { vigenciaFim: VESPERA }, {}, ['era', 'novo']],
  ['o dele encerrou-se, e não diz quando', { status: 'Encerrado' }, {}, ['era', 'novo']],
  ['o dele ainda não tem fim', {}, {}, ['era', 'era']],
  ['o novo é de outro cliente', { vigenciaFim: VESPERA }, { clienteId: 'd' }, ['era', 'era']],
  ['o novo não o põe entre os seus locais', { vigenciaFim: VESPERA }, { enderecos: [] }, ['era', 'era']],
])('o posto fica com o contrato que o continua, ou não: %s', async (_, era, novo, deles) => {
  await contrato('era', { ...CITA, ...era })
  await contrato('novo', { vigenciaInicio: COMECO, ...CITA, ...novo })
  expect(await deQuem()).toEqual(deles)
})

test('cada mês mede-se no contrato que então tinha o posto, e o custo segue-o', async () => {
  await contrato('era', {})
  await contrato('novo', { vigenciaInicio: COMECO, ...CITA })
  // Só depois se disse que o de antes tinha acabado.
  await banco.atualizar(`${RAIZ}/contratos/era`, { vigenciaFim: VESPERA })
  // The handover is triggered here by the old contract's end, which comes after the new one was
  // already in place.
  await gatilhos.esperar()
  const posto = { ...(await lerSitio()), id: 'sitio' }
  const medidos = (id: string, mes: string) => postosDaMedicao({ id, clienteId: 'c' }, [posto], 100, mes).length
  // Rows are contracts and columns are last month and this one. Exactly one contract measures the
  // posto in each month, so it is neither billed twice nor dropped.
  expect(['era', 'novo'].map(id => [mesAnterior(ESTE_MES), ESTE_MES].map(mes => medidos(id, mes)))).toEqual([
    [1, 0],
    [0, 1],
  ])
})

test('o que só se continua no mês que vem passa nesse dia, uma vez: devolvido à mão, fica onde o puseram', async () => {
  await contrato('era', { vigenciaFim: somarDias(MES_QUE_VEM, -1) })
  await contrato('novo', { vigenciaInicio: MES_QUE_VEM, ...CITA })
  const rodar = async (dia: Dia) => {
    // 03:00 UTC is midnight at offset -03:00. With the last run set to the day before, the routine
    // covers exactly one day.
    const aMeiaNoite = (qual: Dia) => new Date(`${qual}T03:00:00Z`)
    await guardar('vezes_das_rotinas/postosDoContrato', { feita: aMeiaNoite(somarDias(dia, -1)).getTime() })
    await rotinas.rodar('postosDoContrato', AMBIENTE_DE_TESTE, aMeiaNoite(dia))
  }
  await rodar(somarDias(MES_QUE_VEM, -1))
  expect((await lerSitio()).contratoId).toBe('era')
  await rodar(MES_QUE_VEM)
  expect(await deQuem(MES_QUE_VEM)).toEqual(['era', 'novo'])
  await banco.atualizar(`${RAIZ}/postos/sitio`, { contratoId: 'era', valeDesde: MES_QUE_VEM })
  // The handover is dated the 1st and this window starts after it, so the routine does not redo it
  // and the manual return stands.
  await rodar(somarDias(MES_QUE_VEM, 1))
  expect((await lerSitio()).contratoId).toBe('era')
})

test('o contrato que se prolonga tarde, ou cujo fim se desfaz, recebe de volta o posto, como se nunca o tivesse perdido', async () => {
  // Corre ao lado do outro, e também serve no sítio.
  await contrato('novo', CITA)
  await contrato('era', { vigenciaFim: VESPERA, ...CITA })
  expect(await deQuem()).toEqual(['era', 'novo'])
  // Spreading this under the record gives anteriores an explicit undefined when the record has
  // none, as toMatchObject needs the key to exist. Any history left behind would override it and
  // fail the match.
  const nunca = { contratoId: 'era', anteriores: undefined }
  await banco.atualizar(`${RAIZ}/contratos/era`, { vigenciaFim: somarDias(MES_QUE_VEM, 300) })
  await gatilhos.esperar()
  expect({ ...nunca, ...(await lerSitio()) }).toMatchObject(nunca)

  const registrar = (tipo: string, quando: string) =>
    guardar(`contratos_encerramentos/${tipo}`, { contratoId: 'era', tipo, quando, dataEfeito: VESPERA })
  await registrar('concluido', `${hoje()}T01:00:00.000Z`)
  expect(await deQuem()).toEqual(['era', 'novo'])
  // Dated an hour after the conclusion, so it is the newest entry and the one that counts.
  await registrar('revertido', `${hoje()}T02:00:00.000Z`)
  expect({ ...nunca, ...(await lerSitio()) }).toMatchObject(nunca)
})

test.each([
  ['ainda vai fechar', 5],
  ['já fechou', -5],
])('o posto que %s com o contrato de antes não fecha, se o novo o continua', async (_, dias) => {
  const fim = somarDias(hoje(), dias)
  await contrato('era', {})
  const fecho = { contratoId: 'era', tipo: 'concluido', quando: new Date().toISOString(), dataEfeito: fim }
  await guardar('contratos_encerramentos/1', { ...fecho, postosQueFecham: ['sitio'] })
  expect(abertoNoDia(await lerSitio(), somarDias(fim, 1))).toBe(false)
  // The new contract starts two full days after the closing day, and the posto is still expected
  // to be open in that gap.
  await contrato('novo', { vigenciaInicio: somarDias(fim, 3), ...CITA })
  const posto = await lerSitio()
  expect([postoAtivo(posto), abertoNoDia(posto, somarDias(fim, 1))]).toEqual([true, true])
  // With -5 the new contract began two days ago, so the posto is already its own. With 5 it begins
  // in eight days, so the posto stays with "era" but no longer closes.
  expect(posto.contratoId).toBe(dias < 0 ? 'novo' : 'era')
})

test.each([
  ['com o fim do contrato de antes por confirmar', false],
  ['já fechado com o contrato de antes', true],
])(
  'a proposta aceita continua no posto %s, e leva-o para o seu contrato, que pode ser de outra empresa do grupo',
  async (_, fechou) => {
    const gerar =
      noServidor<typeof import('@/vendas/aceite/servidor/gerarContratoDaProposta.funcao')>('gerarContratoDaProposta')
    await guardar('clientes/c', { nome: 'Sítio Recanto do Vale' })
    await contrato('era', { vigenciaFim: VESPERA, empresaId: 'norte' })
    const fim = { contratoId: 'era', tipo: 'concluido', quando: new Date().toISOString(), dataEfeito: VESPERA }
    // In the second case the posto is closed before the proposal becomes a contract, so the steps
    // below must also reopen it.
    if (fechou) await guardar('contratos_encerramentos/1', { ...fim, postosQueFecham: ['sitio'] })
    expect(postoAtivo(await lerSitio())).toBe(!fechou)
    await guardar('propostas/p', {
      numero: '1',
      status: 'Aceita',
      clienteId: 'c',
      empresaId: 'sul',
      itens: [{ cargo: 'Porteiro', quantidade: 2, modo: 'pessoas', jornada: '12x36' }],
      aceite: { nome: 'Dora', totalMensalCentavos: 900_000, em: `${VESPERA}T12:00:00Z` },
    })
    await entrarNoTeste(servidor, 'Financeiro')
    const { contratoId } = await gerar({ propostaId: 'p', inicio: COMECO, continuaNoPostoId: 'sitio' })
    await gatilhos.esperar()
    expect(await deQuem()).toEqual(['era', contratoId])
    // The site named in continuaNoPostoId is reused: a second posto would split its history
    // between two records.
    expect(await banco.buscar(`${RAIZ}/postos`)).toHaveLength(1)
    expect(abertoNoDia(await lerSitio(), COMECO)).toBe(true)
  },
)
