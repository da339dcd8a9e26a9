/*
 * Changes employees' address, name, bank and bus fare through the same save the form uses, then
 * checks the transport benefit and the events sent to the government. The first test spreads one
 * fare rise over four people, each changed at a different point of the buying and settling cycle.
 * The second follows bia alone through her registration and two later changes. Both use the
 * company and people created at load time, and the second begins with the clock where the first
 * left it, in October.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { ValeDesde } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { empresaDeEnsaio } from '@/beneficios/contaCorrente/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { gravarPartes } from '@/cadastro/ficha/salvarFicha'
import type { Funcionario } from '@/cadastro/tipos'
import type { DadosPessoais } from '@/esocial/admissao/dadosPessoais'
import { fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import type { EventoEsocial } from '@/esocial/tipos'
import { abrirCasa } from './paraTestes'

/* Na mesma semana, outro nome, outra casa e outra conta, e da casa nova a condução é mais cara. */

const casa = await abrirCasa('2026-08-27')
const { em, gravar, ler, servidor } = casa
const alfa = await empresaDeEnsaio(casa.banco, AMBIENTE_DE_TESTE, '2026-09', { rh: {}, financeiro: {} })
await gravar('config/dp', {
  compras: { adminPreparaEAprovaBeneficio: true },
  cargos: [{ nome: 'Vigilante', cbo: '5173-30' }],
})
await gravar(`empresas/${alfa.empresaId}`, empresaPronta({}, { id: alfa.empresaId }))
await gravar(`esocial_config/${alfa.empresaId}`, { ambiente: 'falso' })

/**
 * Two trips a day: a 5_00 fare costs 10_00 a day and a 7_00 fare 14_00. The card is added just
 * when given.
 */
const trechos = (tarifaCentavos: number, cartao?: string) => [
  {
    id: 't',
    descricao: '483',
    modo: 'onibus',
    tarifaId: null,
    tarifaCentavos,
    viagensDia: 2,
    ...(cartao && { cartao }),
  },
]
const valeTransporte = { trechos: trechos(5_00), cartoes: [{ id: 'c', operadora: 'jae' }] }
for (const [id, cpf] of Object.entries({
  ana: '52998224725',
  bia: '11144477735',
  caio: '39053344705',
  dora: '15350946056',
}))
  await alfa.admitir(id, cpf, {
    ...fichaPronta({ id, cpf, empresaId: alfa.empresaId, nome: `${id} Lima`, matricula: id, cidade: 'Rio de Janeiro' }),
    valeTransporte,
  })

const fichaDe = async (id: string) => (await ler<Funcionario>('funcionarios')).find(um => um.id === id)!
/** O "Salvar" da ficha. */
async function salvar(id: string, ficha: Partial<Funcionario>, beneficios?: ValeDesde) {
  // The record is read afresh and passed as both what was opened and what was seen, like a user
  // saving with no one else editing in between.
  const aoAbrir = await fichaDe(id)
  const { falhas } = await gravarPartes({
    ...{ id, ficha, aoAbrir, vistos: aoAbrir, lotacao: null, foto: null },
    desde: beneficios ? { beneficios } : {},
  })
  expect(falhas).toEqual([])
  await servidor.gatilhos.esperar()
}
const RIO = '3304557'
const NITEROI = { cep: '24020-000', logradouro: 'Rua da Praia', cidade: 'Niterói' }
/**
 * Keeps the rest of the transport data and swaps the fare. It takes effect on 1 September whatever
 * the clock says, even when typed in October.
 */
const passagemNova = async (id: string, cartao?: string) =>
  salvar(
    id,
    { valeTransporte: { ...(await fichaDe(id)).valeTransporte, trechos: trechos(7_00, cartao) } as never },
    '2026-09-01',
  )

test('a passagem mais cara paga-se desde o mês em que mudou, digitada antes da compra, depois dela ou com o mês já apurado', async () => {
  await salvar('ana', NITEROI)
  expect((await fichaDe('ana')).valeTransporte?.rotaDesatualizada).toBe(true)
  await passagemNova('ana')
  // Bought while the clock is still in August: ana's new fare is already known, the others' is
  // not.
  const setembro = await alfa.comprar('2026-09', 'VT')
  em('2026-09-03')
  await passagemNova('bia')
  await passagemNova('dora', 'riocard')
  for (const id of ['ana', 'bia', 'caio', 'dora']) await alfa.trabalhar(id, {})

  em('2026-10-05')
  // Run twice: once before caio's change and once after, to take it in.
  const apurar = () =>
    noServidor<typeof import('@/beneficios/contaCorrente/servidor/beneficioApurar.funcao')>('beneficioApurar')({
      ...{ competencia: '2026-09', empresaId: alfa.empresaId, gravar: true },
    })
  await apurar()
  await passagemNova('caio')
  await casa.rotina('apuracoesQueMudaram')
  // The routine notices that the settled month no longer matches: one person, 15 days × 4_00 more
  // a day = 60_00.
  expect(await ler('beneficios_apuracoes')).toMatchObject([{ mudouDepois: { pessoas: 1, centavos: 60_00 } }])
  const { pessoas } = await apurar()
  const recebeu = pessoas.map(({ funcionarioId, contas }) => [
    ...[funcionarioId, contas['VT:jae']!.previstoCentavos, contas['VT:jae']!.diferencaCentavos],
  ])
  // For 15 days the old fare gives 150_00 and the new one 210_00. Ana's purchase already had the
  // new fare, so nothing is left over; bia and caio are owed the 60_00 difference.
  expect(recebeu).toEqual([
    ['ana', 210_00, 0],
    ['bia', 150_00, 60_00],
    ['caio', 150_00, 60_00],
    ['dora', 150_00, 0],
  ])

  // A passagem da Dora já se paga noutro cartão, em que não há compra que acertar.
  expect(
    pessoas.filter(({ avisos }) => avisos.some(aviso => aviso.includes('rota'))).map(um => um.funcionarioId),
  ).toEqual(['dora'])
  expect(await alfa.cargaDe('ana', setembro)).toBe(210_00)
})

test('o governo recebe o nome e a casa de agora, com o município dela', async () => {
  const eventos = async () =>
    (await ler<EventoEsocial>('esocial_eventos')).filter(um => um.referencia?.funcionarioId === 'bia')
  const referencia = { tipo: 'pessoa', funcionarioId: 'bia' } as const
  await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/gerar.acao')>({
    ...{ acao: 'gerar', empresaId: alfa.empresaId, codigo: 'S-2200', referencia },
  })
  // Approves just the drafts, so events that have already moved on are left alone, then waits for
  // what the approval sets off.
  const aprovar = async () => {
    const eventoIds = (await eventos()).flatMap(({ id, situacao }) => (situacao === 'rascunho' ? id : []))
    await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/aprovar.acao')>({ acao: 'aprovar', eventoIds })
    await servidor.gatilhos.esperar()
  }
  // The registration is approved before anything changes, so that the later saves have a
  // registration to alter.
  await aprovar()
  em('2026-10-06')
  // Name and bank change in one save, and a single alteration event is expected for that day.
  await salvar('bia', { nome: 'Bia Souza', banco: '341' })
  em('2026-10-08')
  await salvar('bia', NITEROI)
  const alteracoes = (await eventos()).filter(({ codigo }) => codigo === 'S-2205')
  const contadas = alteracoes.map(({ entrada }) => {
    const { nome, endereco } = entrada!.trabalhador as DadosPessoais
    return [entrada!.dtAlteracao, nome, endereco!.codMunic]
  })
  // One event per save, dated by its day. The second still carries the new name, so each event
  // holds the person's whole current data. NITEROI gives a city but no municipality code, so the
  // code is worked out from the address. Sorting compares the rows as text, which puts them in
  // date order.
  expect(contadas.sort()).toEqual([
    ['2026-10-06', 'Bia Souza', RIO],
    ['2026-10-08', 'Bia Souza', '3303302'],
  ])
})
