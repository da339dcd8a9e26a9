/*
 * Exercises closing and reopening through the real client call against a test server, then reads
 * the stored advance back. The tests share one database and a few employees and depend on running
 * in order, so a test that alters an employee undoes it before ending. In the usual setting two
 * people at 80_000 each make up the advance of norte, which is why 160_000 is the default total
 * seen.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas, lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { calcularMes } from '../../calculo/calcularMes'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { FONTE_DO_VALE } from '../../rescisao/mesDaSaida'
import { ADIANTAMENTO_COM_LINHAS } from '../adiantamentoGuardado'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const chamar = noServidor<typeof import('./gravarAdiantamento.funcao')>('gravarAdiantamento')

/**
 * Merges into the document, so a test can change one field of an employee and keep the rest of the
 * record.
 */
const guardar = (caminho: string, dados: object) => servidor.banco.semGatilhos().mesclar(`${RAIZ}/${caminho}`, dados)
/**
 * Advance ids are the month, two underscores and the company. Without a company the id ends at the
 * underscores.
 */
const gravado = (mes: string) =>
  lerComLinhas(servidor.banco, AMBIENTE_DE_TESTE, ADIANTAMENTO_COM_LINHAS, `${mes}__norte`)
/**
 * Payment falls on day 20 of the month, which matters to the tests about people who leave or go on
 * leave around that day.
 */
const fechar = (competencia: string, totalVistoCentavos = 160_000, escolhidos?: string[]) => {
  const pedido = { competencia, empresaId: 'norte', dataPagamento: `${competencia}-20`, totalVistoCentavos, escolhidos }
  return chamar({ acao: 'fechar', ...pedido })
}
const reabrir = (competencia: string, motivo = 'Bia saiu de férias') =>
  chamar({ acao: 'reabrir', competencia, empresaId: 'norte', motivo })

/**
 * Stores the allowed companies before signing in. Called with no arguments it stores an empty
 * list, which is how the tests lift the restriction again.
 */
async function soCuidaDe(...empresasPermitidas: string[]) {
  await guardar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas } })
  await entrarNoTeste(servidor, 'RH')
}

for (const empresa of ['norte', 'sul']) await guardar(`empresas/${empresa}`, { nome: empresa })
/**
 * Only ana and bia belong in the advance of norte. The others cover a different company, a
 * departure long before the months tested and a hiring that was cancelled.
 */
const FICHAS = {
  ana: {},
  bia: {},
  deOutra: { empresaId: 'sul' },
  saiuFazTempo: { desligamentoEm: '2024-05-01' },
  nuncaEntrou: { contratacaoCancelada: true },
}
// The fields of each record come last, so they override the defaults. A salary of 200_000 at 40
// percent gives an advance of 80_000.
for (const [nome, ficha] of Object.entries(FICHAS))
  await guardar(`funcionarios/${nome}`, {
    nome,
    empresaId: 'norte',
    vinculo: 'CLT - Prazo Indeterminado',
    admissao: '2020-01-01',
    salarioCentavos: 200_000,
    adiantamentoQuinzenalPct: 40,
    ...ficha,
  })

test('fecha uma vez, pelo total que se viu; só a reabertura com motivo deixa fechar de novo', async () => {
  await entrarNoTeste(servidor, 'RH')
  const ferias = { funcionarioId: 'bia', inicio: '2026-03-01', fim: '2026-03-20' }
  // Cancelled leave must not take bia out, so the expected total is still 160_000.
  await guardar('ferias/f', { ...ferias, status: 'Cancelada' })
  await expect(fechar('2026-03', 80_000)).rejects.toThrow('agora é R$ 1.600,00')
  // Two closings at the same moment: exactly one may win. Sorting the statuses makes the check
  // independent of which one it is.
  const tentativas = await Promise.allSettled([fechar('2026-03'), fechar('2026-03')])
  expect(tentativas.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  // The empty fora is part of the check: the person who left and the one never hired are not even
  // listed as excluded.
  expect(await gravado('2026-03')).toMatchObject({
    linhas: [{ funcionarioId: 'ana' }, { funcionarioId: 'bia' }],
    fora: [],
  })

  // Nine characters, one short of the minimum.
  await expect(reabrir('2026-03', '123456789')).rejects.toThrow('pelo menos 10')
  await reabrir('2026-03')
  // The same leave now counts, so bia moves to fora and the total drops to 80_000.
  await guardar('ferias/f', { ...ferias, status: 'Paga' })
  await fechar('2026-03', 80_000)
  // pagoDesde remembers the day of the first payment, and reabertoEm is back to null, so the
  // record counts as closed again.
  expect(await gravado('2026-03')).toMatchObject({
    linhas: [{ funcionarioId: 'ana' }],
    fora: [{ funcionarioId: 'bia' }],
    totalCentavos: 80_000,
    pagoDesde: '2026-03-20',
    reabertoEm: null,
  })
})

test('quem só cuida de uma empresa aceita o total do servidor quando alguém mudou dela; sem isso, confere outra vez', async () => {
  await soCuidaDe('norte')
  // Gives the details attached to the refusal. They are undefined when the server offers no total
  // to accept and the user simply has to check the list again.
  const recusa = () => fechar('2026-06', 80_000).catch(erro => erro.details)
  expect(await recusa()).toBeUndefined()
  // A transfer that ended in 2024-06 does not bear on 2026-06, so it brings no offer either.
  const passagem = { transferenciaId: 't', empresaId: 'sul', ate: '2024-06' }
  await guardar('funcionarios/bia', { empresasAnteriores: [passagem] })
  expect(await recusa()).toBeUndefined()
  // bia is now in sul but belonged to norte until the very month being closed, so norte still pays
  // her and the total stays at 160_000. This user cannot see her record, hence the offer.
  await guardar('funcionarios/bia', {
    empresaId: 'sul',
    empresasAnteriores: [{ ...passagem, empresaId: 'norte', ate: '2026-06' }],
  })
  const { porAceitar } = await recusa()
  // The pattern uses \s because currency formatting may put a non-breaking space after R$.
  expect(porAceitar).toEqual({ visto: 160_000, texto: expect.stringMatching(/^2 pessoas, R\$\s1\.600,00$/) })
  // Sending back the offered total is what accepting means; the server compares it like any other.
  await fechar('2026-06', porAceitar.visto)
  expect((await gravado('2026-06'))?.linhas).toHaveLength(2)
  await guardar('funcionarios/bia', { empresaId: 'norte', empresasAnteriores: [] })
  await soCuidaDe()
})

test('com a folha do mês fechada, o adiantamento que ela descontou não muda', async () => {
  await entrarNoTeste(servidor, 'RH')
  await fechar('2026-04')
  // These payroll records name no company, yet they block norte. April has a closed advance to
  // reopen and May has none, so both actions meet the block.
  for (const competencia of ['2026-04', '2026-05']) await guardar(`folhas_fechadas/${competencia}`, { competencia })
  await expect(reabrir('2026-04')).rejects.toThrow('já está fechada')
  await expect(fechar('2026-05')).rejects.toThrow('já está fechada')
})

test('reaberto, o adiantamento que o termo de quem saiu descontou continua com ela', async () => {
  await entrarNoTeste(servidor, 'RH')
  await fechar('2026-08')
  // She leaves on day 18, before the payment on day 20, so without the termination record below
  // she would have no clear claim to a line.
  await guardar('funcionarios/bia', { desligamentoEm: '2026-08-18' })
  // The confirmed termination already took 80_000 back from her as the advance. Dropping her line
  // would leave that discount with no payment behind it.
  const calculo = { descontos: [{ rotulo: 'Vale', centavos: 80_000, fonte: FONTE_DO_VALE }] }
  const rescisao = { funcionarioId: 'bia', situacao: 'confirmada', dtDeslig: '2026-08-18', origem: { calculo } }
  await guardar('rescisoes/r', rescisao)
  await reabrir('2026-08')
  await fechar('2026-08')
  // Restored before the assertion, so a failure here does not carry over into the tests that
  // follow.
  await guardar('funcionarios/bia', { desligamentoEm: null })
  expect((await gravado('2026-08'))?.linhas).toMatchObject([{ funcionarioId: 'ana' }, { centavos: 80_000 }])
})

test('reaberto depois de pago, quem não se marca fica com o que recebeu: o aumento, a transferência e a licença vieram depois', async () => {
  await entrarNoTeste(servidor, 'RH')
  await fechar('2026-09')
  await reabrir('2026-09', 'Faltava o Davi')
  const davi = { nome: 'davi', empresaId: 'norte', vinculo: 'CLT - Prazo Indeterminado', admissao: '2020-01-01' }
  await guardar('funcionarios/davi', { ...davi, salarioCentavos: 100_000, adiantamentoQuinzenalPct: 40 })
  // Each change alone would alter a fresh calculation for bia: the raise would give 120_000, and
  // the transfer or the leave could remove her. Only davi is chosen, so ana and bia keep 80_000
  // each and his 40_000 brings the total to 200_000.
  for (const mudou of [{ salarioCentavos: 300_000 }, { empresaId: 'sul' }, { status: 'Afastado' }]) {
    await guardar('funcionarios/bia', { ...mudou, valeDesde: 'sempre' })
    await fechar('2026-09', 200_000, ['davi'])
    expect((await gravado('2026-09'))?.linhas).toMatchObject([
      { funcionarioId: 'ana', centavos: 80_000 },
      { funcionarioId: 'bia', centavos: 80_000 },
      { funcionarioId: 'davi', centavos: 40_000 },
    ])
    await guardar('funcionarios/bia', {
      salarioCentavos: 200_000,
      empresaId: 'norte',
      status: 'Ativo',
      valeDesde: 'sempre',
    })
    // Reopens so that the next round of the loop can close the same month.
    await reabrir('2026-09', 'Conferir de novo')
  }
  // davi stays in norte, so his percentage goes to zero to keep him out of the totals of later
  // tests.
  await guardar('funcionarios/davi', { adiantamentoQuinzenalPct: 0, valeDesde: 'sempre' })
})

test('fechado de novo para todos, fica o que recebeu quem já se transferiu: a empresa nova não o paga, e desconta-o uma vez', async () => {
  await entrarNoTeste(servidor, 'RH')
  await fechar('2026-10')
  await reabrir('2026-10', 'Conferir de novo')
  await guardar('funcionarios/bia', { empresaId: 'sul' })
  const doSul = { acao: 'fechar', competencia: '2026-10', empresaId: 'sul', dataPagamento: '2026-10-21' } as const
  // The 160_000 would be bia plus deOutra. The server answers 80_000 because norte has already
  // paid bia, even though that advance is reopened at this point.
  await expect(chamar({ ...doSul, totalVistoCentavos: 160_000 })).rejects.toThrow('agora é R$ 800,00')
  // norte closes at the full 160_000 although bia now works in sul, because it did pay her.
  await fechar('2026-10')
  expect((await gravado('2026-10'))?.linhas).toMatchObject([{ funcionarioId: 'ana' }, { centavos: 80_000 }])
  const mes = { competencia: '2026-10', empresaId: 'sul', hoje: hoje() }
  const { pessoas } = await calcularMes(await lerMesDaFolha(servidor.banco, AMBIENTE_DE_TESTE, mes))
  // The payroll of sul discounts what norte paid, once: 80_000 and not 160_000.
  expect(pessoas.find(({ func }) => func.id === 'bia')?.r.adiantamentoQuinzenal).toBe(80_000)
  await guardar('funcionarios/bia', { empresaId: 'norte' })
})

test('quem recebeu numa empresa e passou para a outra não recebe de novo', async () => {
  await entrarNoTeste(servidor, 'RH')
  await fechar('2026-07')
  await guardar('funcionarios/bia', { empresaId: 'sul' })
  const doSul = { acao: 'fechar', competencia: '2026-07', empresaId: 'sul', dataPagamento: '2026-07-21' } as const
  await expect(chamar({ ...doSul, totalVistoCentavos: 160_000 })).rejects.toThrow('agora é R$ 800,00')

  // Quem só cuida da nova não sabe que ela já recebeu, ainda que a empresa se tenha trocado na própria ficha.
  await soCuidaDe('sul')
  // This user sees only sul and cannot know about the earlier payment, so the refusal carries the
  // 80_000 to accept.
  const { details } = await chamar({ ...doSul, totalVistoCentavos: 160_000 }).catch(erro => erro)
  expect(details?.porAceitar).toMatchObject({ visto: 80_000 })
  await soCuidaDe()
  await guardar('funcionarios/bia', { empresaId: 'norte' })
})

test('fechado depois do dia em que se pagou, conta quem só então se afastou, e não quem já estava afastada', async () => {
  await soCuidaDe()
  // The far end date keeps the leave inside the fimBusca filter for whatever month is closed.
  const licenca = (funcionarioId: string, inicio: string) =>
    guardar(`escalas_zeradas/${funcionarioId}`, {
      funcionarioId,
      inicio,
      fimBusca: '9999-12-31',
      motivo: 'inss-doenca',
    })
  // Payment is on 2025-02-20. ana was on leave from day 10 and gets nothing; bia started on day 22
  // and was still entitled, although both records say Afastado by the time of closing.
  await licenca('ana', '2025-02-10')
  await licenca('bia', '2025-02-22')
  const afastada = { status: 'Afastado', situacaoAutomatica: 'Afastado' }
  for (const quem of ['ana', 'bia']) await guardar(`funcionarios/${quem}`, afastada)
  await fechar('2025-02', 80_000)
  expect(await gravado('2025-02')).toMatchObject({
    linhas: [{ funcionarioId: 'bia' }],
    fora: [{ funcionarioId: 'ana' }],
  })
  // Open-ended leave would also reach later months, so it is deleted and not just left to expire.
  for (const quem of ['ana', 'bia']) {
    await guardar(`funcionarios/${quem}`, { status: 'Ativo', situacaoAutomatica: null })
    await servidor.banco.semGatilhos().apagar(`${RAIZ}/escalas_zeradas/${quem}`)
  }
})

test('o adiantamento que não é de uma empresa só o reabre quem alcança as pessoas dele', async () => {
  // Written straight to the database because the test needs an advance already closed without a
  // company. It holds only the fields the reopening reads, hence the cast.
  const semEmpresa = { competencia: '2025-01', empresaId: '', linhas: [{ funcionarioId: 'deOutra' }] }
  await servidor.banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, ADIANTAMENTO_COM_LINHAS, '2025-01__', semEmpresa as never),
  )
  const reabrirO = () =>
    chamar({ acao: 'reabrir', competencia: '2025-01', empresaId: '', motivo: 'Bia saiu de férias' })
  await soCuidaDe('norte')
  // deOutra works in sul, out of reach for a user limited to norte, so the check on people refuses
  // even though the request names no company.
  await expect(reabrirO()).rejects.toMatchObject({ code: 'permission-denied' })
  await soCuidaDe()
  await reabrirO()
})

test('só o DP fecha, e só o das suas empresas', async () => {
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, {
    permissoes: { empresasPermitidas: ['sul'] },
  })
  // The two refusals have different causes: Financeiro lacks the role, while RH has it but is
  // limited to sul.
  for (const papel of ['Financeiro', 'RH'] as const) {
    await entrarNoTeste(servidor, papel)
    await expect(fechar('2026-06')).rejects.toMatchObject({ code: 'permission-denied' })
  }
})
