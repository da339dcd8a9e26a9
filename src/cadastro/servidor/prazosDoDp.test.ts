/*
 * Calls the prazosDoDp server function through signed-in pages on a test server, and then checks
 * the thirteenth-salary deadlines by calling the reader and apurarPrazos directly. One batch of
 * records, written before the tests, serves the first three. Those three also share the RH
 * account: the second and third narrow its permissions and do not restore them, so the first has
 * to run while the account is still unrestricted.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { apurarPrazos } from '../prazos/apurarPrazos'
import { lerRegistrosDoDp } from './lerRegistrosDoDp'

const ORG = AMBIENTE_DE_TESTE
let servidor: ServidorDeTeste
let rh: PaginaDeTeste
let financeiro: PaginaDeTeste
beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  rh = await abrirPagina(servidor, 'RH')
  financeiro = await abrirPagina(servidor, 'Financeiro')
  const ontem = somarDias(hoje(), -1)
  const ficha = { status: 'Ativo', admissao: somarDias(hoje(), -100), asoValidade: ontem }
  const lote = servidor.banco.lote()
  const gravar = (caminho: string, dados: object) => lote.gravar(`orgs/${ORG}/${caminho}`, dados)
  gravar('funcionarios/ana', { ...ficha, nome: 'Ana', empresaId: 'norte' })
  gravar('funcionarios/bia', { ...ficha, nome: 'Bia', empresaId: 'sul' })
  const ausencia = { funcionarioId: 'ana', data: somarDias(hoje(), -20), status: 'Atestado' }
  // This copy of the absence carries no motivo; 'acidente-trabalho' is written only in
  // ocorrencias_detalhe. The first test expects 'cat: Ana' from the pair.
  gravar('ocorrencias/a', ausencia)
  gravar('ocorrencias_detalhe/a', { ...ausencia, motivo: 'acidente-trabalho' })
  gravar('esocial_eventos/e', {
    codigo: 'S-1000',
    rotulo: 'Norte',
    empresaId: 'norte',
    situacao: 'rejeitado',
    // Vence no dia 15 do mês seguinte: um evento de ontem só avisaria na segunda metade do mês.
    criadoEm: somarDias(hoje(), -35),
  })
  // An accepted event beside the rejected one: the first test expects no esocial-rascunho entry
  // for it.
  gravar('esocial_eventos/f', { codigo: 'S-1000', situacao: 'aceito', criadoEm: ontem })
  await servidor.banco.escrever(lote)
})
afterAll(async () => {
  await Promise.all([rh.fechar(), financeiro.fechar()])
  await servidor.fechar()
})

const pedir = async (pagina: PaginaDeTeste, orgId: string = ORG) => {
  const resposta = await noServidor<typeof import('./prazosDoDp.funcao')>('prazosDoDp', { nuvem: pagina.nuvem })({
    orgId,
  })
  // Os do calendário aparecem ou não conforme o dia em que o teste roda.
  const dosRegistros = resposta.prazos.filter(({ tipo }) => tipo !== 'decimo' && tipo !== 'esocial')
  return dosRegistros.map(({ tipo, sobre }) => `${tipo}: ${sobre}`)
}

test('o RH recebe os prazos do ambiente; quem não lê os motivos das ausências, não', async () => {
  expect((await pedir(rh)).sort()).toEqual(['aso: Ana', 'aso: Bia', 'cat: Ana', 'esocial-rascunho: Norte'])
  await expect(pedir(financeiro)).rejects.toMatchObject({ code: 'permission-denied' })
  // RH passes the permission check, as the call above shows, so here it is the orgId comparison
  // inside the function that refuses.
  await expect(pedir(rh, 'beta')).rejects.toMatchObject({ code: 'permission-denied' })
})

test('quem cuida de uma empresa recebe só os prazos dela', async () => {
  const conta = rh.nuvem.autenticacao.usuario!
  await servidor.banco.mesclar(`orgs/${ORG}/usuarios/${conta.uid}`, { permissoes: { empresasPermitidas: ['sul'] } })
  // Ana and the rejected event both belong to 'norte', so with only 'sul' allowed Bia's exam is
  // what remains.
  expect(await pedir(rh)).toEqual(['aso: Bia'])
})

test('a televisão da parede conta os prazos, e não recebe de quem são', async () => {
  const conta = rh.nuvem.autenticacao.usuario!
  const permissoes = { empresasPermitidas: ['sul'], modulos: ['painel-tv'] }
  await servidor.banco.mesclar(`orgs/${ORG}/usuarios/${conta.uid}`, { permissoes })
  // Bia's expired exam still counts as one entry, but its sobre comes back empty, hence the bare
  // 'aso: '.
  expect(await pedir(rh)).toEqual(['aso: '])
})

test.each([
  ['de novembro se pagou aqui', '2026-11', ['2026-11-30', '2026-12-18']],
  ['de dezembro se pagou noutro sistema', '2026-08', []],
])(
  'na virada do ano, o 13º que ninguém começou continua vencido se a folha %s: %j',
  async (_, competencia, vencidos) => {
    // Each row gets its own environment, so its single closed payroll does not mix with the other
    // row's or with the shared records.
    const ambiente = `folha-${competencia}`
    const ficha = { nome: 'Ana', status: 'Ativo', empresaId: 'norte', admissao: '2024-02-01', pontoDesde: '2026-08-01' }
    await servidor.banco.gravar(`orgs/${ambiente}/funcionarios/ana`, ficha)
    await servidor.banco.gravar(`orgs/${ambiente}/folhas_fechadas/x`, { competencia, empresaId: 'norte' })
    // The day is passed by hand because the server function takes it from hoje(). Seen from
    // 2027-01-02, a closed November leaves 2026-11-30 and 2026-12-18 overdue (20 December 2026 is
    // a Sunday); with only August closed here, no date is reported.
    const { prazos } = apurarPrazos(await lerRegistrosDoDp(servidor.banco, ambiente, '2027-01-02'))
    expect(prazos.flatMap(({ tipo, venceEm }) => (tipo === 'decimo' ? venceEm : []))).toEqual(vencidos)
  },
)
