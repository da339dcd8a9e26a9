/*
 * Runs contract billing end to end on a test server: the monthly routine, the request to bill now,
 * the creation of pending months, issuing by hand, and the triggers that carry contract changes to
 * invoices. Each test stores contracts, invoices and settings, takes one or more of these paths
 * and reads back what was kept. Months are relative to today, so the tests hold on any date. The
 * database is shared, which is why the setup clears it and the tests run in order.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { emitirUmaFatura } from '../../emitir/emitirFaturas'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import type { Contrato, Fatura } from '../../tipos'
import { idDaFaturaAutomatica } from '../faturamentoRecorrente'
import atualizarIndices from './atualizarIndices.rotina'

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * If today is in March, MES is February, the month the routine bills, and ANTES is January.
 */
const MES = mesAnterior(hoje().slice(0, 7))
const ANTES = mesAnterior(MES)
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
/**
 * The id follows from contract and month, so the invoice is read directly. It gives null when none
 * was created, which several tests rely on.
 */
const automatica = (contratoId: string, mes = MES) =>
  banco.ler<Fatura>(`${RAIZ}/faturas/${idDaFaturaAutomatica(contratoId, mes)}`)
/**
 * Amounts are in centavos: 1000_00 is 1,000.00. `campos` comes last, so a test can replace any of
 * the defaults.
 */
const contrato = (id: string, campos: object = {}) =>
  guardar(`contratos/${id}`, {
    clienteId: 'c',
    empresaId: 'e',
    status: 'Ativo',
    diaVencimento: 10,
    valorMensalCentavos: 1000_00,
    vigenciaInicio: '2020-01-01',
    ...campos,
  })
/**
 * Gives the contract an issued invoice in ANTES. Without one, the next automatic invoice counts as
 * the contract's first and may be held for that reason alone, hiding what the test is about.
 */
const emitida = (contratoId: string, campos: object = {}) =>
  guardar(`faturas/antes-${contratoId}`, {
    contratoId,
    competencia: ANTES,
    status: 'Emitida',
    valorCentavos: 1000_00,
    ...campos,
  })
const faturarAgora = () => noServidor<typeof import('./faturarContratosAgora.funcao')>('faturarContratosAgora')({})
const criarPrevistas = (...competencias: string[]) =>
  noServidor<typeof import('./criarPrevistasDoContrato.funcao')>('criarPrevistasDoContrato')({
    contratoId: 'k',
    competencias,
  })
/**
 * Lets the contract's automatic invoices go out as issued instead of waiting as forecasts.
 */
const DIRETO = { faturamento: { emitirDireto: true } }

beforeEach(async () => {
  // Clients, companies, proposals and the organisation's own record are not in this list: what a
  // test stores there is still present in the next one.
  for (const colecao of ['contratos', 'faturas', 'medicoes', 'contratos_encerramentos', 'postos', 'config'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  // Some tests narrow these permissions or sign in under another role, so both are put back before
  // each test.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { nome: 'Fábio', permissoes: {} })
  await entrarNoTeste(servidor, 'Financeiro')
  await contrato('k')
})

test('a rotina e o pedido, juntos, criam uma fatura por contrato; só a que passa na triagem nasce numerada', async () => {
  // Four cases: `k` only forecasts, `direto` issues and has a past invoice, `estreia` issues but
  // has none, and `findo` is about to be given an end.
  await Promise.all([contrato('direto', DIRETO), emitida('direto'), contrato('estreia', DIRETO), contrato('findo')])
  // Concluded on the 10th of ANTES, so the whole of MES falls after the end and there is nothing
  // to bill.
  await guardar('contratos_encerramentos/x', {
    contratoId: 'findo',
    tipo: 'concluido',
    quando: `${ANTES}-10T12:00:00Z`,
  })
  // Started together on purpose: both want the same invoices, and the ids must let only one of
  // them create each.
  await Promise.all([faturarAgora(), servidor.rotinas.rodar('faturarOMes', AMBIENTE_DE_TESTE, new Date())])
  // A later request finds everything already done.
  expect(await faturarAgora()).toEqual({ criadas: 0 })
  expect(await automatica('k')).toMatchObject({ status: 'Prevista', valorCentavos: 1000_00 })
  expect(await automatica('direto')).toMatchObject({ status: 'Emitida', numero: '1', dataEmissao: hoje() })
  // Without an earlier invoice to compare with, the first one is held for someone to look at.
  expect(await automatica('estreia')).toMatchObject({ status: 'Prevista', auditoria: { emTriagem: true } })
  expect(await automatica('findo')).toBeNull()
})

test('o mês que a empresa ainda cobrou noutro sistema não se fatura outra vez, nem sai sozinho', async () => {
  // `nova` starts billing here in the current month, so MES was still charged elsewhere.
  // `deSempre` starts in MES itself, and that first month already counts.
  const inicioNoSistema = { nova: { competencia: hoje().slice(0, 7) }, deSempre: { competencia: MES } }
  await guardar('config/faturamento', { auditoria: { ligada: false }, inicioNoSistema })
  // SEMPRE makes the new company hold for past months too; dated from now, MES would still belong
  // to company `e`.
  await Promise.all([
    banco.atualizar(`${RAIZ}/contratos/k`, { ...DIRETO, empresaId: 'nova', valeDesde: SEMPRE }),
    contrato('deSempre', { ...DIRETO, empresaId: 'deSempre' }),
  ])
  await faturarAgora()
  expect(await automatica('k')).toBeNull()
  expect((await automatica('deSempre'))?.status).toBe('Emitida')
  // Asking for the month by hand is refused for the same reason that the routine passes it over.
  await expect(criarPrevistas(MES)).rejects.toThrow('cobrou este mês noutro sistema')
})

test('o vencimento em dias úteis conta os feriados da empresa, também na prevista que passa a outro cliente', async () => {
  const mes = hoje().slice(0, 7)
  // Due on the nth working day of the month.
  const venceNo = (dia: number) => ({ nome: 'C', calendarioFaturamento: { condicao: { tipo: 'dia-util', dia } } })
  // The first five days of the current month become holidays, so the first working day can only
  // fall on the 6th or later.
  await guardar('config/dp', { feriadosExtras: ['01', '02', '03', '04', '05'].map(dia => `${mes}-${dia}`) })
  await Promise.all([guardar('clientes/c', venceNo(1)), guardar('clientes/d', venceNo(3))])
  await faturarAgora()
  const primeiro = (await automatica('k'))!.dataVencimento!
  // ISO dates sort as text, so a plain comparison is enough.
  expect(primeiro > `${mes}-05`).toBe(true)
  await banco.atualizar(`${RAIZ}/contratos/k`, { clienteId: 'd', valeDesde: SEMPRE })
  // The new client pays on the third working day instead of the first. The trigger updates the
  // forecast after the write returns, hence the polling.
  await expect.poll(async () => (await automatica('k'))!.dataVencimento! > primeiro).toBe(true)
})

test('a que sai sozinha conta o prazo do dia em que saiu, como a que alguém emite', async () => {
  // A term as long as a year cannot be mistaken for a due date counted from the month or from the
  // cut-off day.
  const condicao = { tipo: 'apos-emissao', dias: 365 }
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await guardar('clientes/c', { nome: 'C', calendarioFaturamento: { condicao, diaCorte: 5 } })
  await Promise.all([contrato('k', DIRETO), emitida('k')])
  await faturarAgora()
  // The issue date is known by now, so the due date is today plus 365 days and no longer an
  // estimate.
  expect(await automatica('k')).toMatchObject({
    status: 'Emitida',
    dataVencimento: somarDias(hoje(), 365),
    vencimentoPor: { estimado: false },
  })
})

test('mesmo sem segurar as automáticas, a primeira pela regra nova de retenção espera', async () => {
  // With holding switched off, a first invoice such as that of `estreia` goes out and only carries
  // a warning.
  await guardar('config/faturamento', { auditoria: { segurarAutomaticas: false } })
  await contrato('k', { ...DIRETO, retencoes: { inssRetido: true, preveMaterial: true } })
  // `k` has an earlier invoice, stored without retentions. It is therefore not the contract's
  // first, only the first under the retention rule.
  await Promise.all([emitida('k'), contrato('estreia', DIRETO)])
  await faturarAgora()
  expect(await automatica('estreia')).toMatchObject({ status: 'Emitida', auditoria: { alertaAutomatico: true } })
  const retida = await automatica('k')
  expect(retida?.status).toBe('Prevista')
  // The reason is looked for in the last finding, since others may come before it.
  expect(retida?.auditoria?.achados.at(-1)).toMatch('primeira fatura pela regra de retenção')
})

test.each([
  [2, 'Emitida', 35_00],
  [null, 'Prevista', 50_00],
])(
  'a que sai sozinha, com postos em duas cidades, retém o ISS de cada uma (a segunda cobra %s%%)',
  async (issPct, status, retido) => {
    const municipios = [
      { ibge: '3303302', nome: 'Niterói', uf: 'RJ', issPct: 5 },
      { ibge: '3302700', nome: 'Maricá', uf: 'RJ', issPct },
    ]
    // One post per city, both tied to `k`, so that the invoice covers the two.
    await Promise.all([
      guardar('config/faturamento', { auditoria: { ligada: false } }),
      guardar('config/servicos_fiscais', { baseFiscalAplicada: 4, municipios }),
      ...municipios.map(({ ibge, nome, uf }) =>
        guardar(`postos/${ibge}`, { nome, clienteId: 'c', contratoId: 'k', municipio: nome, uf }),
      ),
      contrato('k', { ...DIRETO, retencoes: { issRetido: true, issPct: 5 } }),
    ])
    await faturarAgora()
    const fatura = (await automatica('k'))!
    expect([fatura.status, fatura.retencoes?.totalRetidoCentavos]).toEqual([status, retido])
    // With both rates known there must be no finding at all; otherwise the last one names the city
    // that lacks a rate.
    expect(fatura.auditoria?.achados.at(-1) ?? '').toMatch(issPct ? /^$/ : 'Falta a alíquota do ISS de Maricá/RJ')
  },
)

test('com a central do contador, a que sai sozinha e a prevista retêm pela lei, como a que alguém emitiu no mês de antes', async () => {
  await banco.mesclar(RAIZ, { centralContador: { acesso: true } })
  // This switch sits on the organisation's record, which the setup does not clear. Left on, it
  // would change the retentions in the tests that follow.
  onTestFinished(async () => void (await banco.mesclar(RAIZ, { centralContador: { acesso: false } })))
  await guardar('config/faturamento', { auditoria: { primeiraFatura: false } })
  await guardar('empresas/comCentral', { nome: 'Guarda', regimeTributario: 'presumido' })
  await guardar('clientes/c', { nome: 'Aurora', tipoTomador: 'pj_privada', optanteSimples: false })
  const daLei = { empresaId: 'comCentral', fiscal: { servicoId: 'vigilancia' } }
  // `k` was already stored by the setup, so its change is dated SEMPRE to reach ANTES and MES as
  // well.
  await Promise.all([contrato('pela-lei', { ...DIRETO, ...daLei }), contrato('k', { ...daLei, valeDesde: SEMPRE })])
  // Issued by hand in ANTES, it is both the model to compare with and the past invoice that lets
  // MES go out.
  await emitirUmaFatura({ tipo: 'contrato', contratoId: 'pela-lei', competencia: ANTES })
  await faturarAgora()
  const retido = (fatura: Fatura | null) => [
    fatura?.status,
    fatura?.retencoes?.itens.find(({ id }) => id === 'inss')?.valorCentavos,
  ]
  // 110.00 is 11% of 1,000.00, the same by hand and by the routine.
  expect(retido(await automatica('pela-lei', ANTES))).toEqual(['Emitida', 110_00])
  expect(retido(await automatica('pela-lei'))).toEqual(['Emitida', 110_00])
  await criarPrevistas(ANTES)
  const previstas = async () => [retido(await automatica('k')), retido(await automatica('k', ANTES))]
  expect(await previstas()).toEqual([
    ['Prevista', 110_00],
    ['Prevista', 110_00],
  ])
  // The forecast must match the issued invoice in every retention, not only in the INSS.
  expect((await automatica('k'))!.retencoes).toEqual((await automatica('pela-lei'))!.retencoes)
  await banco.atualizar(`${RAIZ}/contratos/k`, { valorMensalCentavos: 2000_00, valeDesde: SEMPRE })
  await servidor.gatilhos.esperar()
  // The value doubled, and the INSS with it: 11% of 2,000.00 is 220.00. Both months follow because
  // the change holds from SEMPRE.
  expect(await previstas()).toEqual([
    ['Prevista', 220_00],
    ['Prevista', 220_00],
  ])
  // O que decide a retenção nem sempre está no contrato: desligada a central, ninguém a manda reter, e ligada, volta a mandar.
  const naManhaSeguinte = async (acesso: boolean) => {
    await banco.mesclar(RAIZ, { centralContador: { acesso } })
    // No contract is written here, so there is no contract change to follow; it is the routine
    // that has to bring the forecasts up to date.
    await servidor.rotinas.rodar('previstasRetemComoANota', AMBIENTE_DE_TESTE, new Date())
    return (await previstas()).map(([, inss]) => inss)
  }
  // The elements are awaited from left to right: first switched off, then on again. Run at once,
  // they would disturb each other.
  expect([await naManhaSeguinte(false), await naManhaSeguinte(true)]).toEqual([
    [undefined, undefined],
    [220_00, 220_00],
  ])
  // A uma pessoa física, a lei não manda reter nada.
  await guardar('clientes/pessoa', { nome: 'Rita', tipoTomador: 'pessoa_fisica' })
  await banco.atualizar(`${RAIZ}/contratos/k`, { clienteId: 'pessoa', valeDesde: SEMPRE })
  await servidor.gatilhos.esperar()
  // Nothing withheld leaves the field out, instead of keeping a list of zeros.
  expect((await automatica('k'))?.retencoes).toBeUndefined()
})

// The first column completes the test's title, the second spoils the contract, and the third is a
// piece of the expected finding.
test.each([
  ['não diz a empresa', { empresaId: '' }, 'qual empresa do grupo'],
  ['tem a regra de retenção ilegível', { retencoes: { inssRetido: true, inssPct: 'onze' } }, 'inssPct'],
])(
  'a que sairia sozinha de um contrato que %s espera por alguém, como a que se emite à mão',
  async (_, campos, achado) => {
    // Even with the audit switched off, these faults must still hold the invoice.
    await guardar('config/faturamento', { auditoria: { ligada: false } })
    await Promise.all([contrato('incompleto', { ...DIRETO, ...campos }), emitida('incompleto')])
    await faturarAgora()
    const fatura = (await automatica('incompleto'))!
    // A number is given only on issuing, so an invoice that waits has none.
    expect([fatura.status, fatura.numero]).toEqual(['Prevista', undefined])
    // The findings are joined because the expected one may stand anywhere among them.
    expect(fatura.auditoria?.achados.join()).toContain(achado)
  },
)

test('mudado o regime da empresa, a primeira fatura que sairia sozinha espera por quem confira as retenções', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await guardar('empresas/e', { nome: 'Guarda', regimeTributario: 'simples' })
  // The control case: it has had the same regime all along, so if it goes out, what holds `k` is
  // the change and not the regime itself.
  await guardar('empresas/igual', { nome: 'Irmã', regimeTributario: 'presumido' })
  // Dated the first of MES: the invoice of ANTES was issued under the old regime, and MES is the
  // first under the new one.
  await banco.atualizar(`${RAIZ}/empresas/e`, { regimeTributario: 'presumido', valeDesde: `${MES}-01` })
  await Promise.all([contrato('k', DIRETO), contrato('igual', { ...DIRETO, empresaId: 'igual' })])
  await Promise.all([emitida('k', { empresaId: 'e' }), emitida('igual', { empresaId: 'igual' })])
  await faturarAgora()
  expect((await automatica('igual'))?.status).toBe('Emitida')
  // Turns 2026-02 into 02/2026, as the message writes it.
  const mes = MES.split('-').reverse().join('/')
  expect(await automatica('k')).toMatchObject({
    status: 'Prevista',
    auditoria: {
      emTriagem: true,
      achados: [`a empresa passou a Lucro Presumido em ${mes} — confira as retenções`],
    },
  })
})

test('o cliente que só ficou inativo, com o contrato em vigor, não recebe sozinho a fatura do que talvez já não se preste', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await guardar('clientes/saiu', { nome: 'Saiu', status: 'Inativo' })
  await contrato('semFim', { ...DIRETO, clienteId: 'saiu' })
  // The day before the first of this month is the last day of MES, so the contract covered all of
  // it.
  await contrato('encerrado', { ...DIRETO, clienteId: 'saiu', vigenciaFim: somarDias(`${hoje().slice(0, 7)}-01`, -1) })
  await contrato('acabaJa', { ...DIRETO, clienteId: 'saiu' })
  // Concluded, but in effect only fifteen days from now: MES was fully served and the end is
  // already known.
  const fim = { contratoId: 'acabaJa', tipo: 'concluido', quando: `${MES}-20`, dataEfeito: somarDias(hoje(), 15) }
  await guardar('contratos_encerramentos/x', fim)
  await faturarAgora()
  // Where an end is on record, the inactive client is explained and the month served can be
  // charged.
  for (const id of ['encerrado', 'acabaJa']) expect((await automatica(id))?.status).toBe('Emitida')
  // Here nothing says when the service stopped, so someone has to decide.
  expect(await automatica('semFim')).toMatchObject({
    status: 'Prevista',
    auditoria: { achados: [expect.stringMatching(/^o cliente está inativo no cadastro/)] },
  })
})

test('o mês de depois do fim que se notificou não sai sozinho enquanto ninguém o confirma', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  // Stores the notice alone, with no conclusion after it, so the end is announced but not
  // confirmed.
  const notificar = (contratoId: string, dataEfeito: string) =>
    guardar(`contratos_encerramentos/${contratoId}`, {
      contratoId,
      dataEfeito,
      tipo: 'notificado',
      quando: `${ANTES}-10`,
    })
  // The last day of MES, whatever its length.
  const fimDoMes = somarDias(`${hoje().slice(0, 7)}-01`, -1)
  // Three ends: notice for the 5th with an open contract, notice for the last day, and notice for
  // the 5th on a contract whose own term also ends that day.
  await Promise.all([
    contrato('acabou', DIRETO),
    contrato('aindaServiu', DIRETO),
    contrato('naoRenovou', { ...DIRETO, vigenciaFim: `${MES}-05` }),
  ])
  await Promise.all([
    notificar('acabou', `${MES}-05`),
    notificar('aindaServiu', fimDoMes),
    notificar('naoRenovou', `${MES}-05`),
  ])
  await faturarAgora()
  // Notified for the last day, the contract served the whole of MES, so nothing in the invoice is
  // in doubt.
  expect((await automatica('aindaServiu'))?.status).toBe('Emitida')
  // The term itself ends on the 5th, so the invoice covers days 1 to 5 and charges nothing after
  // the end.
  expect(await automatica('naoRenovou')).toMatchObject({ status: 'Emitida', proRata: { dias: 5 } })
  // The contract has no end of its own, so the invoice would also charge the days after the 5th;
  // it waits for confirmation.
  expect(await automatica('acabou')).toMatchObject({
    status: 'Prevista',
    auditoria: { achados: [expect.stringMatching(/^o encerramento foi notificado para 05/)] },
  })
})

test('o contrato esquecido numa empresa que fechou só se fatura sozinho em nome dela pelos meses em que ela trabalhou até ao fim', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await Promise.all(['fechou', 'fecha'].map(id => guardar(`empresas/${id}`, { nome: id })))
  const desativar = (id: string, valeDesde: string) =>
    banco.atualizar(`${RAIZ}/empresas/${id}`, { ativo: false, valeDesde })
  // `fechou` stops on the 2nd of MES and so did not work through to its end. `fecha` stops on the
  // first of this month and did.
  await Promise.all([desativar('fechou', `${MES}-02`), desativar('fecha', `${hoje().slice(0, 7)}-01`)])
  for (const empresaId of ['fechou', 'fecha']) await contrato(empresaId, { ...DIRETO, empresaId })
  // Each past invoice is in the name of the same company, so no change of company gets in the way.
  await Promise.all(['fechou', 'fecha'].map(id => emitida(id, { empresaId: id })))
  await faturarAgora()
  expect((await automatica('fecha'))?.status).toBe('Emitida')
  expect(await automatica('fechou')).toMatchObject({
    status: 'Prevista',
    auditoria: { achados: ['fechou já estava desativada neste mês — diga no contrato que empresa o executa agora'] },
  })
})

test('o valor que a proposta aceita deu ao ano chega ao contrato, e ninguém emite outro sem o ler, nem sem auditoria', async () => {
  // The year is that of MES, not of today: in January the month billed belongs to the year before.
  const ano = Number(MES.slice(0, 4))
  // For the year of MES the proposal says 950.00 while the contract charges 1,000.00; this gap is
  // what holds the invoice.
  const porAno = [
    { ano: ano - 1, mensalCentavos: 1000_00 },
    { ano, mensalCentavos: 950_00 },
  ]
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await Promise.all([
    guardar('propostas/anos', { papelEnviado: { dados: { porAno } } }),
    contrato('k', { ...DIRETO, propostaOrigemId: 'anos' }),
    contrato('igual', { ...DIRETO, propostaOrigemId: 'sumiu' }),
  ])
  await servidor.rotinas.rodar('valoresAceitos', AMBIENTE_DE_TESTE)
  const lido = (id: string) => banco.ler<Contrato>(`${RAIZ}/contratos/${id}`)
  // A proposal that cannot be found leaves an empty list, and `igual` is then billed as usual.
  expect([(await lido('k'))?.valoresAceitosPorAno, (await lido('igual'))?.valoresAceitosPorAno]).toEqual([porAno, []])
  await faturarAgora()
  expect((await automatica('igual'))?.status).toBe('Emitida')
  const retida = (await automatica('k'))!
  // The two amounts disagree, so the invoice is held even with the audit switched off.
  expect(retida).toMatchObject({ status: 'Prevista', auditoria: { emTriagem: true } })
  // Com ela ligada, também se lê o que a rotina já achara: a mesma razão diz-se uma vez.
  for (const ligada of [false, true]) {
    await guardar('config/faturamento', { auditoria: { ligada, primeiraFatura: false } })
    const { estado, achados } = await emitirUmaFatura({ tipo: 'prevista', faturaId: retida.id })
    // Issuing by hand meets the same obstacle, and the findings equal the stored ones exactly:
    // none lost, none repeated.
    expect([estado, achados.map(({ texto }) => texto)]).toEqual(['em-triagem', retida.auditoria?.achados])
    // The proposal's amount comes first, then the contract's.
    expect(achados[0]?.texto).toMatch(/950,00.*1\.000,00/)
  }
})

test('ninguém fatura o mês fechado, o contrato de outra empresa, nem sem cuidar do dinheiro', async () => {
  // The closing includes the month it names, so MES itself is locked.
  await guardar('config/faturamento', { fechamento: { fechadoAte: MES } })
  await expect(faturarAgora()).rejects.toThrow('FECHADA')
  await expect(criarPrevistas(MES)).rejects.toThrow('o mês está fechado')
  await guardar('config/faturamento', {})
  // Permission for another company only. The general request then finds nothing to bill, while the
  // one that names the contract is refused.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: ['outra'] } })
  expect(await faturarAgora()).toEqual({ criadas: 0 })
  await expect(criarPrevistas(MES)).rejects.toMatchObject({ code: 'permission-denied' })
  // This role does not look after billing, so the request fails before looking at any contract.
  await entrarNoTeste(servidor, 'RH')
  await expect(faturarAgora()).rejects.toMatchObject({ code: 'permission-denied' })
  // None of the attempts above left an invoice behind.
  expect(await automatica('k')).toBeNull()
})

test('os meses pendentes nascem uma vez só, ao lado da cancelada, e nunca no lugar da medição', async () => {
  const cancelada = idDaFaturaAutomatica('k', MES)
  // With automatic billing off, these months come from the request alone; and despite
  // `emitirDireto` they are born as forecasts.
  await contrato('k', { faturamento: { automatico: false, emitirDireto: true } })
  // The cancelled invoice occupies the usual id of MES without counting as billed.
  await guardar(`faturas/${cancelada}`, { contratoId: 'k', competencia: MES, status: 'Cancelada' })
  await emitida('k')
  const respostas = await Promise.all([criarPrevistas(MES, ANTES), criarPrevistas(MES, ANTES)])
  // ANTES is already issued and MES is missing. One request creates MES and finds ANTES (1/1), the
  // other finds both (0/2). Sorted, because either may arrive first.
  expect(respostas.map(({ criadas, existentes }) => `${criadas}/${existentes}`).sort()).toEqual(['0/2', '1/1'])
  // The usual id is taken, so the new invoice gets the suffix `_2` and the cancelled one stays as
  // it was.
  expect(await banco.ler(`${RAIZ}/faturas/${cancelada}_2`)).toMatchObject({
    status: 'Prevista',
    observacao: 'Gerada pelo contrato (meses pendentes), por Fábio.',
  })
  // A contract that ended on the 15th of ANTES can still be charged for that month.
  await contrato('k', { status: 'Encerrado', vigenciaFim: `${ANTES}-15` })
  await banco.apagar(`${RAIZ}/faturas/antes-k`)
  expect(await criarPrevistas(ANTES)).toMatchObject({ criadas: 1 })
  await guardar('medicoes/m', { contratoId: 'k', competencia: mesAnterior(ANTES) })
  // A month that has a measurement is billed from it, so the contract may not create a forecast
  // there.
  await expect(criarPrevistas(mesAnterior(ANTES))).rejects.toThrow('MEDIÇÃO')
})

test('mudado o valor do contrato, as previstas seguem-no desde o mês em que muda; as corrigidas à mão e as emitidas, não', async () => {
  const agora = hoje().slice(0, 7)
  const valores = async () => {
    // The forecasts follow the contract through a trigger; reading before it finishes would show
    // the old values.
    await servidor.gatilhos.esperar()
    const lidas = await Promise.all([MES, agora, ANTES].map(mes => automatica('k', mes)))
    // With retentions the gross amount is kept apart, so it is preferred here and the values
    // compare like with like.
    return lidas.map(fatura => fatura!.retencoes?.brutoCentavos ?? fatura!.valorCentavos)
  }
  const mudar = (campos: object) => banco.atualizar(`${RAIZ}/contratos/k`, campos)
  await contrato('k', { retencoes: { inssRetido: true } })
  await criarPrevistas(MES, agora, ANTES)
  // Stands for a correction made by hand: from now on ANTES must keep its 900.00.
  await banco.atualizar(`${RAIZ}/faturas/${idDaFaturaAutomatica('k', ANTES)}`, {
    retencoes: null,
    valorCentavos: 900_00,
  })
  // O reajuste diz desde quando vale; o valor corrigido à mão vale deste mês em diante.
  const reajustes = [{ em: `${MES}-01`, deCentavos: 1000_00, paraCentavos: 1100_00, indice: 'IPCA' }]
  await mudar({ valorMensalCentavos: 1100_00, reajustes })
  // The readjustment counts from MES, so MES and the current month go to 1,100.00.
  expect(await valores()).toEqual([1100_00, 1100_00, 900_00])
  await mudar({ valorMensalCentavos: 1200_00 })
  // A value written without a date counts from the current month on, so MES stays at 1,100.00.
  expect(await valores()).toEqual([1100_00, 1200_00, 900_00])
  const naTrilha = await banco.buscar(`${RAIZ}/logs`, {
    filtros: [['docId', '==', idDaFaturaAutomatica('k', agora)]],
  })
  // The change is recorded under the system's name, since no user edited the invoice.
  expect(naTrilha).toContainEqual(expect.objectContaining({ quemNome: 'Sistema' }))
  // Once issued, the current month's invoice must stop following the contract.
  await banco.atualizar(`${RAIZ}/faturas/${idDaFaturaAutomatica('k', agora)}`, { status: 'Emitida' })
  await mudar({ valorMensalCentavos: 1400_00, clienteId: 'outro', valeDesde: SEMPRE })
  expect(await valores()).toEqual([1100_00, 1200_00, 900_00])
  // O cliente é sempre o do contrato, menos no que já se cobrou.
  const clientes = await Promise.all([MES, agora, ANTES].map(mes => automatica('k', mes)))
  // Correcting a value by hand does not fix the client: ANTES kept its 900.00 and still goes to
  // the new one.
  expect(clientes.map(fatura => fatura?.clienteId)).toEqual(['outro', 'c', 'outro'])
})

test('o valor escrito neste mês não chega ao mês passado, ainda que a fatura dele se cancele e saia de novo', async () => {
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  // No date is given, so the new value holds from the current month and MES keeps 1,000.00.
  await banco.atualizar(`${RAIZ}/contratos/k`, { valorMensalCentavos: 1200_00 })
  const emitir = async () => {
    const { faturaId } = await emitirUmaFatura({ tipo: 'contrato', contratoId: 'k', competencia: MES })
    return (await banco.ler<Fatura>(`${RAIZ}/faturas/${faturaId}`))!
  }
  const primeira = await emitir()
  await acaoDaFatura({ acao: 'cancelar', faturaId: primeira.id, motivo: 'Saiu com a descrição errada' })
  // The second issue happens after the cancellation and must read the value of MES again, not
  // today's.
  expect([primeira, await emitir()].map(fatura => fatura.valorCentavos)).toEqual([1000_00, 1000_00])
})

test('passado o contrato a outro cliente e outra empresa, o serviço dos meses de antes cobra-se de quem o teve', async () => {
  const agora = hoje().slice(0, 7)
  // Gives client and company together, so that a half-made transfer shows up.
  const partes = async (...meses: string[]) => {
    await servidor.gatilhos.esperar()
    return Promise.all(
      meses.map(async mes => {
        const { clienteId, empresaId } = (await automatica('k', mes))!
        return `${clienteId} ${empresaId}`
      }),
    )
  }
  const passar = (valeDesde: string, clienteId: string, empresaId: string) =>
    banco.atualizar(`${RAIZ}/contratos/k`, { clienteId, empresaId, valeDesde })
  // MES is left out on purpose: its invoice is created further on, after the contract has passed.
  await criarPrevistas(ANTES, agora)
  await guardar('postos/p', { clienteId: 'c', contratoId: 'k' })
  // Same client but another contract: it must not move along with `k`.
  await guardar('postos/alheio', { clienteId: 'c', contratoId: 'outro' })
  for (const competencia of [ANTES, agora])
    await guardar(`medicoes/${competencia}`, { contratoId: 'k', clienteId: 'c', competencia, status: 'Aberta' })
  await passar(`${agora}-01`, 'novo', 'e2')
  // ANTES came before the transfer and stays with the old pair; the current month goes to the new
  // one.
  expect(await partes(ANTES, agora)).toEqual(['c e', 'novo e2'])
  const medicoes = await banco.buscar<Contrato>(`${RAIZ}/medicoes`)
  expect(medicoes.map(({ clienteId, empresaId }) => `${clienteId} ${empresaId}`)).toEqual(['c e', 'novo e2'])
  // Os postos vão com ele, desde o mesmo mês.
  const postos = await banco.buscar<{ id: string; clienteId: string }>(`${RAIZ}/postos`)
  // Every month has a 28th, so this is a day before the transfer, set against the day it takes
  // effect.
  const donos = [`${MES}-28`, `${agora}-01`].map(dia => postos.map(posto => naData(posto, dia).clienteId))
  // The ids come first, then the owners before and after: only `p` changes hands.
  expect([postos.map(({ id }) => id), ...donos]).toEqual([
    ['alheio', 'p'],
    ['c', 'c'],
    ['c', 'novo'],
  ])
  // Também a que nasce depois de ele passar.
  await faturarAgora()
  // Created after the transfer, it still goes to whoever had the contract in MES.
  expect(await partes(MES)).toEqual(['c e'])
  await emitirUmaFatura({
    tipo: 'contrato',
    contratoId: 'k',
    competencia: MES,
    justificativa: 'conferida com o cliente',
  })
  // Issuing reads the parties again and must reach the same answer as the forecast.
  expect([(await automatica('k'))?.status, ...(await partes(MES))]).toEqual(['Emitida', 'c e'])
  // Afinal não passou: o que ainda não saiu volta a quem sempre o teve.
  await passar(SEMPRE, 'c', 'e')
  // With the transfer undone from SEMPRE, the forecast of the current month returns to the first
  // pair.
  expect(await partes(ANTES, agora)).toEqual(['c e', 'c e'])
})

test('a prevista que não viu o contrato passar a outro cliente sai em nome de quem ele é no mês dela', async () => {
  const agora = hoje().slice(0, 7)
  // One forecast for each way of missing the change: deleted, inside a closed month, or later
  // moved to another month.
  const daVez = { excluida: ANTES, fechada: MES, mudada: agora }
  const id = (qual: keyof typeof daVez) => idDaFaturaAutomatica('k', daVez[qual])
  const [motivo, justificativa] = ['Engano de quem a lançou', 'conferida com o cliente']
  await criarPrevistas(ANTES, MES, agora)
  await acaoDaFatura({ acao: 'excluir', faturaId: id('excluida'), motivo })
  // Closed up to MES, so the trigger may not touch that invoice when the contract changes.
  await guardar('config/faturamento', { fechamento: { fechadoAte: MES } })
  // From the first of ANTES the contract belongs to `novo`, so all three months are now his.
  await banco.atualizar(`${RAIZ}/contratos/k`, { clienteId: 'novo', valeDesde: `${ANTES}-01` })
  await servidor.gatilhos.esperar()
  await guardar('config/faturamento', {})
  await acaoDaFatura({ acao: 'restaurar', faturaId: id('excluida'), motivo })
  const era = mesAnterior(ANTES)
  // Moved to the month before ANTES, when the contract was still with `c`, so the invoice has to
  // go back to `c`.
  await acaoDaFatura({ acao: 'editar', faturaId: id('mudada'), campos: { competencia: era }, motivo })
  await emitirUmaFatura({ tipo: 'prevista', faturaId: id('fechada'), justificativa })
  // Read by the ids they were created with; the id does not follow an invoice that changes month.
  const ficaram = await Promise.all(Object.values(daVez).map(mes => automatica('k', mes)))
  expect(ficaram.map(fatura => `${fatura?.status} ${fatura?.clienteId}`)).toEqual([
    'Prevista novo',
    'Emitida novo',
    'Prevista c',
  ])
  // A que já saiu em nome de um não passa para um mês do outro.
  const passar = acaoDaFatura({
    acao: 'editar',
    faturaId: id('fechada'),
    campos: { competencia: mesAnterior(era) },
    motivo,
  })
  // This one was issued to `novo`, and the month asked for belongs to `c`. A forecast would change
  // client; an issued invoice is refused.
  await expect(passar).rejects.toThrow('o contrato é de outro cliente')
})

test('quem só alcança a empresa nova, ou a de antes, cria só as faturas dos meses dela', async () => {
  const agora = hoje().slice(0, 7)
  // `e2` has the contract from this month on; MES and ANTES remain with `e`.
  await banco.atualizar(`${RAIZ}/contratos/k`, { empresaId: 'e2', valeDesde: `${agora}-01` })
  const soVe = (empresa: string) =>
    banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: [empresa] } })
  await soVe('e2')
  // The month to bill is MES, which was not of `e2`.
  expect(await faturarAgora()).toEqual({ criadas: 0 })
  // The current month is within reach but ANTES is not, and that one is enough to refuse both.
  await expect(criarPrevistas(agora, ANTES)).rejects.toMatchObject({ code: 'permission-denied' })
  await soVe('e')
  // The other way round: `e` no longer reaches the current month.
  await expect(criarPrevistas(agora)).rejects.toMatchObject({ code: 'permission-denied' })
  // O que já não lê ainda lhe chega, para cobrar os meses que foram dela.
  // Sem o que depois se combinou com a outra: nem o preço, nem com quem se fala.
  const { valorMensalCentavos: era = 0 } = (await banco.ler<Contrato>(`${RAIZ}/contratos/k`))!
  const depois = { em: `${agora}-01`, indice: 'IPCA', percentualPct: 5, deCentavos: era, paraCentavos: 987_654 }
  const contato = { faturamento: { email: 'de@agora.example' }, cobranca: { email: 'de@agora.example' } }
  // The odd amount and the word in the texts serve as markers: whatever leaks from the later
  // agreement can be found in the answer.
  const combinado = { valorMensalCentavos: 987_654, reajustes: [depois], observacao: 'de@agora.example', ...contato }
  await banco.atualizar(`${RAIZ}/contratos/k`, combinado)
  const deAntes = await noServidor<typeof import('./contratosQueMudaram.funcao')>('contratosQueMudaram')({})
  const vigenciaFim = somarDias(`${agora}-01`, -1)
  // The contract comes as it was for `e`, ending on the day before it passed on and with the price
  // of that time.
  expect(deAntes).toMatchObject([{ id: 'k', empresaId: 'e', vigenciaFim, valorMensalCentavos: era }])
  // Searching the whole serialised answer also catches a leak in a field nobody thought of
  // checking.
  expect(JSON.stringify(deAntes)).not.toMatch(/987654|agora/)
  // The first call creates MES and the second creates ANTES, both from the time of `e`.
  expect([await faturarAgora(), await criarPrevistas(ANTES)]).toMatchObject([{ criadas: 1 }, { criadas: 1 }])
})

test('os índices novos se juntam aos guardados, e a série ilegível não entra nem segura as outras', async () => {
  const bancoCentral = createServer(({ url }, resposta) =>
    resposta.end(JSON.stringify([{ data: '01/02/2026', valor: url?.includes('sgs.189') ? '' : '-0.52' }])),
  ).listen(0, '127.0.0.1')
  onTestFinished(() => void bancoCentral.close())
  await once(bancoCentral, 'listening')
  await guardar('config/indices', { series: { IPCA: { '2024-01': 0.4 } } })
  const variaveis = { INDICES_ENDERECO: `http://127.0.0.1:${(bancoCentral.address() as AddressInfo).port}` }
  // Only the settings are replaced, so the routine writes to the test database but downloads from
  // the local server.
  const meios = { ...servidor, ajustes: { ...servidor.ajustes, variaveis } }
  const hora = { ambiente: AMBIENTE_DE_TESTE, marcada: new Date(), ultimaFeita: async () => null }
  // The failure is reported at the end, after the other series have been stored.
  await expect(atualizarIndices.executar(hora, meios)).rejects.toThrow('189')
  // The month already stored for IPCA survives beside the new one, 01/02/2026 becomes 2026-02, and
  // the unreadable series leaves no entry.
  expect((await banco.ler<{ series: object }>(`${RAIZ}/config/indices`))?.series).toEqual({
    IPCA: { '2024-01': 0.4, '2026-02': -0.52 },
    INPC: { '2026-02': -0.52 },
  })
})
