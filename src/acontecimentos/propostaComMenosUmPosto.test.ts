/*
 * Follows one client from the sent proposal to the invoices, and checks that each place is charged
 * for the days it had. A proposal is accepted through the public function and turned into a
 * contract by a second one; the monthly routine makes invoices from the contracts, and an early
 * closing is then set against what was already invoiced. The second test builds a separate
 * contract with two postos and checks what the measurement says about days they did not have. Both
 * tests use one database and one clock, which they move as they go.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { type Dia, diasDoMes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import type { Posto } from '@/escalas/tipos'
import { contratoAteOEncerramento, type EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import { abrirContrato, camposDoContrato } from '@/faturamento/contratos/formulario/formularioDoContrato'
import { atualizarContrato } from '@/faturamento/contratos/formulario/salvarContrato'
import { lerContratos } from '@/faturamento/contratos/leituraDosContratos'
import { porAcertarNosFaturados } from '@/faturamento/contratos/mesCobrado'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import { apurarNoServidor } from '@/faturamento/medir/gravarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { deckPadrao } from '@/vendas/apresentacao/deck'
import { dadosDeTeste } from '@/vendas/apresentacao/paraTestes'
import { passoDaProposta } from '@/vendas/leads/propostaDoLead'
import type { Proposta } from '@/vendas/propostas/tipos'
import { abrirCasa } from './paraTestes'

/*
 * O cliente aceita a proposta com um posto a menos, e a começar uma semana depois; na outra semana pede um segundo lugar, e o primeiro
 * fecha ainda no mês em que abriu.
 */

const { em, gravar, ler, rotina, servidor } = await abrirCasa('2027-02-01', 'Financeiro')
const publica = noServidor<typeof import('@/vendas/aceite/servidor/propostaPublica.funcao')>('propostaPublica')
const gerarContrato =
  noServidor<typeof import('@/vendas/aceite/servidor/gerarContratoDaProposta.funcao')>('gerarContratoDaProposta')

await gravar('config/faturamento', { auditoria: { ligada: false } })
await gravar('clientes/parque', { nome: 'Parque' })
await gravar('empresas/e', { nome: 'Atalaia', cnpj: '11222333000181' })
await gravar('oportunidades/lead', { nome: 'Parque', etapa: 'Negociação', eventos: [] })

const DE_DIA = { modo: 'pessoas', jornada: '12x36', horaInicio: '07:00', horaFim: '19:00' }
const TOKEN = 'a1'.repeat(20)

/**
 * Stores a proposal as already sent, with one item of two people per cargo. The last write points
 * the lead at it, which is what makes passoDoLead follow the newest proposal.
 */
async function enviar(id: string, local: string, totalMensalCentavos: number, ...cargos: string[]) {
  const { d: dados, r: resultado } = dadosDeTeste()
  const itens = cargos.map(cargo => ({ ...DE_DIA, cargo, quantidade: 2 }))
  const papel = { itens, estrutura: [], inicioVigencia: '2027-02', empresaId: 'e', clienteId: 'parque' }
  const apresentacao = deckPadrao()
  const papelEnviado = { ...papel, dados: { ...dados, local }, resultado, marca: {}, em: agoraEmISO(), apresentacao }
  // The round trip through JSON leaves papelEnviado as plain data, without undefined fields.
  // criadoEm stays outside it, since it would come back as a string.
  await gravar(`propostas/${id}`, {
    ...{ numero: `2027/${id}`, status: 'Enviada', tokenPublico: TOKEN, oportunidadeId: 'lead', clienteId: 'parque' },
    ...{ valores: { totalMensalCentavos, enviadaEm: hoje() }, papelEnviado: JSON.parse(JSON.stringify(papelEnviado)) },
    criadoEm: new Date(),
  })
  await gravar('oportunidades/lead', { propostaId: id })
}
async function aceitar(propostaId: string, inicio: Dia) {
  const { papelEnviado } = (await ler<Proposta>('propostas')).find(({ id }) => id === propostaId)!
  // Repeats the em stamp of the stored paper, not a new time, so the answer refers to the paper
  // that was sent.
  const resposta = { acao: 'aceitar', nome: 'Dora Lima', cargo: '', enviadaEm: papelEnviado!.em } as const
  await publica({ ...resposta, orgId: AMBIENTE_DE_TESTE, propostaId, token: TOKEN })
  return (await gerarContrato({ propostaId, inicio })).contratoId
}
async function passoDoLead() {
  const [lead] = await ler<Oportunidade>('oportunidades')
  return passoDaProposta(
    lead!,
    (await ler<Proposta>('propostas')).find(({ id }) => id === lead!.propostaId),
  ).passo
}
const contratoDe = async (id: string) => (await ler<Contrato>('contratos')).find(um => um.id === id)!

async function pendenciasDe(id: string) {
  const contratos = [await contratoDe(id)]
  const nada = { encerramentos: [], faturas: null, documentos: null, indices: null, escalas: [], pessoas: [] }
  const [lido] = lerContratos({ ...nada, contratos, postos: await ler<Posto>('postos'), hoje: hoje() })
  return lido!.pendencias.map(({ chave }) => chave)
}

test('cada lugar cobra-se pelos dias que teve, e ninguém procura gente para o posto que não se vendeu', async () => {
  await enviar('um', 'Sede', 20_000_00, 'Vigilante', 'Porteiro')
  const sede = await aceitar('um', '2027-02-08')
  expect(await pendenciasDe(sede)).not.toContain('previstos')
  const aberto = await contratoDe(sede)
  const form = abrirContrato(aberto)
  // Keeps the first function and lowers the month from 20,000.00 to 12,000.00. The 'previstos'
  // warning is absent before this cut and must be there after it.
  const combinado = { ...form, funcoes: form.funcoes.slice(0, 1), valorMensalCentavos: 12_000_00 }
  await atualizarContrato(aberto, camposDoContrato(combinado, aberto, 'Marta', agoraEmISO()))
  await servidor.gatilhos.esperar()
  expect(await pendenciasDe(sede)).toContain('previstos')

  em('2027-02-15')
  await enviar('dois', 'Filial', 9_000_00, 'Vigilante')
  // The first proposal already has its contract, but the step is judged by propostaId, which
  // enviar has just moved to 'dois'.
  expect(await passoDoLead()).toBe('proposta-em-andamento')
  const filial = await aceitar('dois', '2027-02-15')
  expect(await passoDoLead()).toBe('contrato-criado')

  // Só em março, com as faturas na rua, se diz que o primeiro fechou a 24 de fevereiro.
  em('2027-03-01', '06:00')
  await rotina('faturarOMes')
  for (const { id } of await ler<Fatura>('faturas')) await emitirUmaFatura({ tipo: 'prevista', faturaId: id })
  em('2027-04-01', '06:00')
  await rotina('faturarOMes')
  // By April the invoices issued in March are in the list too, so only those still 'Prevista' are
  // issued.
  for (const { id, status } of await ler<Fatura>('faturas'))
    if (status === 'Prevista') await emitirUmaFatura({ tipo: 'prevista', faturaId: id })
  const faturas = await ler<Fatura>('faturas')
  const cobrado = (id: string) =>
    Object.fromEntries(faturas.flatMap(um => (um.contratoId === id ? [[um.competencia, um.valorCentavos / 100]] : [])))
  // February has 28 days. From the 8th there are 21, and 12,000 × 21/28 = 9,000; from the 15th
  // there are 14, and 9,000 × 14/28 = 4,500. March is charged whole.
  expect([cobrado(sede), cobrado(filial)]).toEqual([
    { '2027-02': 9_000, '2027-03': 12_000 },
    { '2027-02': 4_500, '2027-03': 9_000 },
  ])
  const fim = { contratoId: sede, tipo: 'concluido', dataEfeito: '2027-02-24', quando: agoraEmISO() } as const
  // The closing is applied in memory, and the stored contract still runs on for comparison. The
  // 24th is the last day charged: 12,000 × 4/28 = 1,714.29, plus 12,000 for March, makes
  // 13,714.29. Whitespace is levelled below because currency formatting can put a non-breaking
  // space after R$.
  const encerrado = contratoAteOEncerramento(await contratoDe(sede), [fim satisfies EncerramentoDeContrato])
  // 4 dos 28 dias de fevereiro, e março inteiro.
  expect(
    porAcertarNosFaturados(await contratoDe(sede), encerrado, faturas)
      .join()
      .replace(/\s/g, ' '),
  ).toMatch(/^02\/2027 e 03\/2027 já saíram pelo valor de antes, R\$ 13\.714,29 a mais: abata-os/)
})

test('no mesmo contrato, a medição diz que lugares não tiveram todos os dias que ele cobra', async () => {
  em('2027-02-08', '06:00')
  const previstos = [{ funcao: 'Vigilante', quantidade: 2, escala: '12x36', horaInicio: '07:00', horaFim: '19:00' }]
  await gravar('contratos/k', { clienteId: 'parque', status: 'Ativo', vigenciaInicio: '2027-02-08' })
  // The clock has to move before the posto is written, because criadoEm takes its date from it and
  // the final message expects 15/02 for Filial.
  const abrirPosto = async (id: string, dia: Dia, ate: Dia) => {
    em(dia, '06:00')
    await gravar(`postos/${id}`, { nome: id, clienteId: 'parque', contratoId: 'k', previstos, criadoEm: new Date() })
    const dias = diasDoMes('2027-02').filter(um => um >= dia && um <= ate)
    // Two people with base days one day apart: in 12x36 each works every second day, so together
    // they leave no day uncovered.
    for (const [i, diaBase] of dias.slice(0, 2).entries()) {
      const quem = `${id}-${i}`
      const jornada = { tipoJornada: '12x36', diaBase, horaEntrada: '07:00', horaSaida: '19:00' }
      await gravar(`funcionarios/${quem}`, { nome: quem, cargo: 'Vigilante', status: 'Ativo', admissao: dia })
      await gravar(`escalas/${quem}`, { funcionarioId: quem, postoId: id, status: 'Ativo', ...jornada })
    }
    // i % 2 hands out the days in step with those base days: at Sede, person 0 has the 8th, the
    // 10th and so on. 09:58 UTC is 06:58 at UTC-3, two minutes before the shift.
    for (const [i, um] of dias.entries()) {
      const batida = { funcionarioId: `${id}-${i % 2}`, postoId: id, tipo: 'Entrada', data: `${um}T09:58:00.000Z` }
      await gravar(`pontos/${id}-${um}`, batida)
    }
  }
  // Sede opens on the contract's first day, so its one gap is the closing. Filial opens a week
  // later and runs to the end of the month, so its one gap is the late start.
  await abrirPosto('Sede', '2027-02-08', '2027-02-24')
  await abrirPosto('Filial', '2027-02-15', '2027-02-28')
  em('2027-02-25')
  // valeDesde is the first closed day, hence 25/02 to 28/02 in the message.
  await gravar('postos/Sede', { status: 'Inativo', valeDesde: '2027-02-25' })
  em('2027-03-02')
  const pedido = { contratoId: 'k', competencia: '2027-02', postos: [{ postoId: 'Sede' }, { postoId: 'Filial' }] }
  const { mensagem } = await apurarNoServidor(pedido as Medicao)
  expect(mensagem).toBe(
    'Apurado. Filial só existe no cadastro desde 15/02, e o mês cobra-se desde 08/02 — confira os turnos e o valor deste posto · Sede ficou fechado de 25/02 a 28/02 — confira os turnos e o valor deste posto.',
  )
})
