/*
 * Runs the whole life of a dismissal against a test server: freezing the calculation, confirming,
 * redoing, undoing, and the morning routine that concludes and reviews it. Most tests admit a
 * person, write the records that matter, freeze a term with `congelar` and then look at its
 * figures or send it through `confirmar`. Fixtures are mostly written without triggers, so a test
 * that depends on one writes through `banco` and waits. The server, the company 'e1' and the
 * logged-in session are shared, so some tests clean up what would reach the next ones. Amounts are
 * in centavos.
 */
import { gravarDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import { convencao, ligadas, SINDICATOS, versoes } from '@/convencoes/regua/paraTestes'
import { linhasDaBase } from '@/data/base/embutida/catalogo'
import { baseComPublicadas } from '@/data/base/fonte'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import type { Despesa } from '@/data/lancamentos/despesa'
import { novoDocumento } from '@/data/leituras/referencias'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { corpoDoFechamento, linhaAFechar, planoDoFechamento } from '@/folha/fechamento/planoDoFechamento'
import { FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { contasDaRescisao, fraseDoQueMudou, podeMudarOTermo, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { ligarAmbiente } from '@/sessao/ambiente'
import { escolhasDaEntrada } from '../apurarAcerto'
import { TRAVA_DA_GARANTIA } from '../garantiasDeQuemSai'
import { apurarDeTeste, congelarAcerto, congelarEntrada } from './paraTestes'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
// `updateItem` and `novoDocumento` are called below without naming an org, so the environment is
// set before any test runs.
ligarAmbiente(AMBIENTE_DE_TESTE)

/**
 * Triggers stay silent and the document is written whole; tests that must keep earlier fields
 * spread them in first.
 */
const gravar = (caminho: string, dados: object) => banco.semGatilhos().gravar(`${RAIZ}/${caminho}`, dados)
const ler = async <T>(caminho: string) => (await banco.ler<T>(`${RAIZ}/${caminho}`))!
/**
 * Bill ids begin with the rescission's id, which begins with the person's. The closing underscore
 * keeps 'gil' from also matching 'gil-120'.
 */
const contasDe = async (id: string) =>
  (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(conta => conta.id.startsWith(`rescisao_${id}_`))
/**
 * An exit shows in three places, and they have to move together: the record, the schedule and the
 * face registration.
 */
const situacaoDe = async (id: string) => [
  (await ler<Funcionario>(`funcionarios/${id}`)).status,
  (await ler<{ status: string }>(`escalas/${id}`)).status,
  (await ler<{ ativo: boolean }>(`biometria/${id}`)).ativo,
]
const [DENTRO, FORA] = [
  ['Ativo', 'Ativo', true],
  ['Desligado', 'Inativo', false],
]

await gravar('postos/p', { nome: 'Portaria', status: 'Ativo', uf: 'RJ', cidade: 'Rio de Janeiro' })

/**
 * Logging in as RH here undoes the session left by tests that end as Admin or Financeiro. Calling
 * it again for a name used earlier writes the three documents afresh. The pay is R$ 3.000,00, so a
 * day is worth R$ 100,00, which many figures below build on.
 */
async function admitir(id: string) {
  await entrarNoTeste(servidor, 'RH')
  const contrato = { cargo: 'Vigilante', empresaId: 'e1', admissao: '2024-03-10', salarioCentavos: 3000_00 }
  await gravar(`funcionarios/${id}`, { nome: id, status: 'Ativo', ...contrato })
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId: 'p', status: 'Ativo' })
  await gravar(`biometria/${id}`, { funcionarioId: id, ativo: true })
}

/**
 * Unless a test says otherwise, the last day is 20/10/2026, which gives twenty days of salary.
 */
const congelar = (id: string, desligamento = '2026-10-20', escolhas = {}) =>
  congelarAcerto(banco, id, { desligamento, ...escolhas })

type Origem = Awaited<ReturnType<typeof congelar>>
const confirmar = (funcionarioId: string, origem: Origem, resto = {}) =>
  pedirAoEsocial<typeof import('./confirmarDesligamento.acao')>({
    acao: 'confirmarDesligamento',
    funcionarioId,
    origem,
    ...resto,
  })
const desfazer = (funcionarioId: string) =>
  pedirAoEsocial<typeof import('./desfazerConfirmacaoDoDesligamento.acao')>({
    acao: 'desfazerConfirmacaoDoDesligamento',
    funcionarioId,
    motivo: 'foi um engano do DP',
  })

test('confirmar duas vezes grava uma; refazer cancela as contas; desfazer devolve só o que saiu', async () => {
  await admitir('ana')
  // A schedule that had ended before the exit. The undo must not revive it, since it was not this
  // exit that ended it.
  await gravar('escalas/antiga', { funcionarioId: 'ana', postoId: 'p', status: 'Inativo' })
  const origem = await congelar('ana')
  // Both requests carry the same frozen term and so the same id: one writes, the other finds it
  // done.
  await Promise.all([confirmar('ana', origem), confirmar('ana', origem)])
  expect(await situacaoDe('ana')).toEqual(FORA)
  const contas = await contasDe('ana')
  // Two bills, only the second drawing on the provision, both due ten days after 20/10.
  expect(contas.map(({ usoDaProvisao, dataVencimento }) => [!!usoDaProvisao, dataVencimento])).toEqual([
    [false, '2026-10-30'],
    [true, '2026-10-30'],
  ])
  expect(contas[0]!.valorCentavos + contas[1]!.valorCentavos).toBe(origem.liquidoCentavos)
  // While the confirmation stands, neither the status nor the date can be edited around it; other
  // fields, such as the job title below, still can.
  for (const mudanca of [{ status: 'Ativo' }, { desligamentoEm: '2026-10-01' }])
    await expect(updateItem('funcionarios', 'ana', mudanca)).rejects.toThrow(
      'desligamento desta pessoa está confirmado',
    )
  await updateItem('funcionarios', 'ana', { cargo: 'Porteiro' })

  // Freezing again gives a new id, so this is a redone term: the first two bills are cancelled and
  // two new ones take their place.
  await confirmar('ana', await congelar('ana', '2026-10-22'))
  expect((await contasDe('ana')).map(({ status }) => status)).toEqual([
    'Cancelada',
    'Cancelada',
    'Pendente',
    'Pendente',
  ])
  const registrada = { porUid: 'u', porNome: 'RH', em: '2026-10-23T12:00:00.000Z' }
  await banco.atualizar(`${RAIZ}/escalas/ana`, { alteracaoDaEscala: registrada })
  // The person was out from 23/10, the day after the redone last day of 22/10, and the notice
  // counts from there.
  expect(await desfazer('ana')).toMatchObject({ avisos: [expect.stringContaining('De 23/10/2026 até ontem')] })
  expect(await situacaoDe('ana')).toEqual(DENTRO)
  expect(await ler('funcionarios/ana')).toMatchObject({ desligamentoEm: '', rescisaoId: '' })
  expect(await ler('escalas/antiga')).toMatchObject({ status: 'Inativo' })
  // Quem esteve fora por engano não faltou.
  expect(await ler('escalas/ana')).toMatchObject({ encerradaEntre: [{ de: '2026-10-23', ate: somarDias(hoje(), -1) }] })
  expect((await contasDe('ana')).every(({ status }) => status === 'Cancelada')).toBe(true)
  // The very first term is still stored as undone, so sending it once more does not bring it back.
  await expect(confirmar('ana', origem)).rejects.toThrow('já foi desfeita')
})

test('quem desfaz o desligamento fica sabendo da folha e do 13º que fecharam entretanto sem a pessoa', async () => {
  await admitir('rita')
  await confirmar('rita', await congelar('rita'))
  // A closing without any line for her: the total of 80 belongs to other people.
  const fechado = {
    empresaId: 'e1',
    fechadaEm: '2026-12-18T12:00:00.000Z',
    linhasGuardadas: { versao: 'v', total: 80 },
  }
  const doMes = { ...fechado, competencia: '2026-10' }
  await gravar('folhas_fechadas/2026-10__e1', doMes)
  await gravar('decimos_fechados/2026_anual_e1', { ...doMes, ano: 2026, parcela: 'anual', situacao: 'fechada' })
  const { avisos } = await desfazer('rita')
  expect(avisos.at(-1)).toContain('sem esta pessoa a folha de 10/2026 e o 13º de 2026')
  // Later tests use the same company and month, and a closed payroll would change their terms.
  for (const caminho of ['folhas_fechadas/2026-10__e1', 'decimos_fechados/2026_anual_e1'])
    await banco.apagar(`${RAIZ}/${caminho}`)
})

test('adiada a saída para o mês ou o ano seguinte, quem refaz o termo fica sabendo do que fechou sem a pessoa', async () => {
  await admitir('iris')
  await confirmar('iris', await congelar('iris', '2025-11-30'))
  const fechado = {
    empresaId: 'e1',
    fechadaEm: '2025-12-20T12:00:00.000Z',
    linhasGuardadas: { versao: 'v', total: 80 },
  }
  const decimo = { ...fechado, ano: 2025, parcela: 'anual', situacao: 'fechada', pagamentoEm: '2025-12-19' }
  await gravar('folhas_fechadas/2025-11__e1', { ...fechado, competencia: '2025-11' })
  await gravar('decimos_fechados/2025_anual_e1', decimo)
  // Each call redoes the term of the call before. From 30/11 to 03/12 the rest of November becomes
  // hers, and that payroll closed without her. From 03/12 to 05/12 no closed month is crossed.
  // Reaching 02/01/2026 completes the year, so the 13º of 2025 is now the one that lacks her.
  const adiarPara = async (dia: string) => (await confirmar('iris', await congelar('iris', dia))).avisos
  expect(await adiarPara('2025-12-03')).toEqual([expect.stringContaining('sem esta pessoa a folha de 11/2025: reabra')])
  expect(await adiarPara('2025-12-05')).toEqual([])
  expect(await adiarPara('2026-01-02')).toEqual([expect.stringContaining('o 13º de 2025')])
  for (const caminho of ['folhas_fechadas/2025-11__e1', 'decimos_fechados/2025_anual_e1'])
    await banco.apagar(`${RAIZ}/${caminho}`)
})

test('desfazer uma saída só descarta o rascunho dela, e não a correção da saída de um contrato anterior', async () => {
  await admitir('zoe')
  await confirmar('zoe', await congelar('zoe'))
  // Two drafts of the same kind for the same person, told apart only by the exit date inside them.
  const daSaida = (dtDeslig: string) =>
    gravar(`esocial_eventos/${dtDeslig}`, {
      codigo: 'S-2299',
      situacao: 'rascunho',
      referencia: { funcionarioId: 'zoe' },
      entrada: { dtDeslig },
    })
  await daSaida('2026-10-20')
  await daSaida('2023-05-02')
  await desfazer('zoe')
  expect(await ler('esocial_eventos/2026-10-20')).toMatchObject({ situacao: 'descartado' })
  expect(await ler('esocial_eventos/2023-05-02')).toMatchObject({ situacao: 'rascunho' })
})

test('de licença até o fim de fevereiro, o termo só paga os dias de antes dela', async () => {
  await admitir('lia')
  const licenca = { inicio: '2026-02-20', fim: null, fimBusca: '9999-12-31', motivo: 'licenca-nao-remunerada' }
  await gravar('escalas_zeradas/licenca', { funcionarioId: 'lia', ...licenca })
  // The leave starts on 20/02, so the days 1 to 19 are paid. Without it the same date pays a full
  // month of 30, as a later test shows.
  expect((await congelar('lia', '2026-02-28')).calculo.avosDeSalario).toBe(19)
})

// Admitted on 01/10, the first 45 days end on 14/11 and the extension on 29/12. Leaving on 30/10
// cuts 15 days, worth R$ 1.000,00 on a salary of R$ 2.000,00. Half of that, R$ 500,00, is added
// when the employer ends the contract and taken off when the employee does, which is the whole R$
// 1.000,00 between the two amounts.
test.each([
  ['experiencia-antecipada-empregador', '2026-10-30', 2720_71],
  ['experiencia-antecipada-empregado', '2026-10-30', 1720_71],
  ['termino-experiencia', '2026-11-14', null],
  ['termino-experiencia', '2026-12-29', null],
] as const)(
  'experiência de 45 e mais 45 dias, %s em %s: conta o prazo que está a correr',
  async (motivo, dia, liquido) => {
    await admitir('gil')
    const emExperiencia = { vinculo: 'CLT - Contrato Experiência', experienciaDias: 45, experienciaProrrogacaoDias: 45 }
    const contrato = { ...emExperiencia, admissao: '2026-10-01', salarioCentavos: 2000_00 }
    await gravar('funcionarios/gil', { nome: 'gil', status: 'Ativo', empresaId: 'e1', cargo: 'Vigilante', ...contrato })
    const termo = await congelar('gil', dia, { motivo })
    // An early exit must point to the first term, which is the one running on 30/10, and not to
    // the end of the extension. In the other two rows the exit day is itself the end of a term.
    expect(termo.calculo.fimDaExperiencia).toBe(liquido ? '2026-11-14' : dia)
    if (liquido) expect(termo.liquidoCentavos).toBe(liquido)
  },
)

// Counted from 01/10/2026, 120 days are cut to 90 and end on 29/12/2026. With zero days there is
// nothing to count from, so no end is claimed.
test.each([
  ['passa dos 90 dias que a lei deixa', 120, '2026-12-29'],
  ['não tem os dias', 0, null],
])('a experiência que %s não vai além do que se sabe', async (_, experienciaDias, fim) => {
  // Cada um com a sua ficha: a que se muda depois do dia da saída continua a dizer dela o que dizia.
  const id = `gil-${experienciaDias}`
  await admitir(id)
  const emExperiencia = { vinculo: 'CLT - Contrato Experiência', experienciaDias, admissao: '2026-10-01' }
  await gravar(`funcionarios/${id}`, {
    nome: id,
    status: 'Ativo',
    empresaId: 'e1',
    salarioCentavos: 2000_00,
    ...emExperiencia,
  })
  expect((await congelar(id, '2027-01-11')).calculo.fimDaExperiencia).toBe(fim)
})

// On the last day the term pays 3 days (R$ 85,00), 10/12 of the 13º (R$ 708,33) and a full holiday
// with its third (R$ 1.133,33), less R$ 59,50 of INSS: R$ 1.867,16. Dismissal adds 33 days of
// notice and the extra twelfths it brings. One day early, no half of the remaining day is added,
// unlike in an ordinary trial contract.
test.each([
  ['sem-justa-causa', '2026-11-03', 2962_12],
  ['termino-experiencia', '2026-11-03', 1867_16],
  ['experiencia-antecipada-empregador', '2026-11-02', 1840_96],
] as const)('aprendiz até 03/11/2026, %s em %s: recebe %i centavos', async (motivo, dia, liquido) => {
  await admitir('davi')
  const aprendizagem = { vinculo: 'Jovem Aprendiz', esocial: { aprendiz: { fimDoContrato: '2026-11-03' } } }
  const contrato = { admissao: '2024-11-04', feriasEmAbertoDesde: '2025-11-04', salarioCentavos: 850_00 }
  await gravar('funcionarios/davi', { nome: 'davi', status: 'Ativo', empresaId: 'e1', ...contrato, ...aprendizagem })
  expect((await congelar('davi', dia, { motivo })).liquidoCentavos).toBe(liquido)
})

test('quem sai em janeiro com o salário mínimo do ano passado não tem o acerto feito sem que se diga', async () => {
  await admitir('nair')
  const minimo = linhasDaBase.find(({ chave, valor }) => chave === 'folha.salario_minimo' && valor === 1621_00)!
  // A copy of the current line with a higher value from 01/01/2027, so an exit on 04/01/2027 has
  // to be measured against it.
  const nova = {
    ...minimo,
    linhaId: 'nova',
    valor: 1717_00,
    vigencia: { ...minimo.vigencia, inicio: '2027-01-01', fim: null },
  }
  // The record is updated and not rewritten, so each call adds to the fields left by the one
  // before.
  const avisoDe = async (ficha: object) => {
    await banco.atualizar(`${RAIZ}/funcionarios/nair`, ficha)
    return (await apurarDeTeste(banco, 'nair', '2027-01-04', baseComPublicadas([nova]))).abaixoDoMinimo
  }
  const [aviso] = await avisoDe({ salarioCentavos: 1621_00 })
  // Currency formatting puts a non-breaking space after R$, which would make the plain text fail
  // to match.
  expect(aviso?.replace('\u00a0', ' ')).toBe(
    'O salário da ficha está abaixo do mínimo de R$ 1.717,00: corrija-o na aba Contrato antes de confirmar.',
  )
  expect(await avisoDe({ salarioCentavos: 1717_00 })).toEqual([])
  // Twenty-two hours are half of a 44-hour week, so the floor is half of R$ 1.717,00, that is R$
  // 858,50. One centavo less already brings the notice.
  const meioPeriodo = { esocial: { jornada: { qtdHrsSem: 22 } } }
  expect(await avisoDe({ salarioCentavos: 858_50, ...meioPeriodo })).toEqual([])
  expect(await avisoDe({ salarioCentavos: 858_49, ...meioPeriodo })).toEqual([expect.stringContaining('858,50')])
  // An apprentice is not measured against this floor, even at R$ 700,00.
  expect(await avisoDe({ salarioCentavos: 700_00, vinculo: 'Jovem Aprendiz' })).toEqual([])
})

test('paga uma conta, o RH fica sabendo, nada mais se desfaz nem se refaz, e o aumento que vem depois ainda se diz', async () => {
  await admitir('bia')
  await confirmar('bia', await congelar('bia'))
  const [conta] = await contasDe('bia')
  await banco.atualizar(`${RAIZ}/despesas/${conta!.id}`, { status: 'Pago', dataPagamento: '2026-10-28' })
  // The trigger on bills has to copy the payment into the rescission, which is where it is read
  // next.
  await servidor.gatilhos.esperar()
  const { rescisaoId } = await ler<Funcionario>('funcionarios/bia')
  expect((await ler<Rescisao>(`rescisoes/${rescisaoId}`)).contas.custo).toMatchObject({
    situacao: 'Paga',
    pagaEm: '2026-10-28',
  })
  await expect(desfazer('bia')).rejects.toThrow('O dinheiro já saiu')
  // Even a freshly frozen term is refused: what blocks it is the payment, not an outdated
  // calculation.
  await expect(confirmar('bia', await congelar('bia'))).rejects.toThrow('o termo não muda mais')

  // Runs the morning review and returns the sentence the page would show for the stored
  // difference; an empty string means that nothing changed.
  const rever = async () => {
    await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
    const rescisao = await ler<Rescisao>(`rescisoes/${rescisaoId}`)
    return fraseDoQueMudou(rescisao, rescisao.mudouDepois)
  }
  expect(await rever()).toBe('')
  // The raise comes after the money went out, so the sentence speaks of settling the difference
  // apart and not of redoing the term.
  await banco.atualizar(`${RAIZ}/funcionarios/bia`, { salarioCentavos: 3100_00 })
  expect(await rever()).toContain('a diferença se acerta à parte')
})

// Neither bill is marked as paid: one has R$ 1,00 paid on account, the other sits in a remittance.
// Both must freeze the term just the same.
test.each([
  ['leo', 'se pagou uma parte', { pagamentos: [{ em: '2026-10-28', valorCentavos: 1_00 }] }, 'já foi paga (ou teve'],
  ['mel', 'o banco está para pagar', { remessa: { etiqueta: 'PAG1' } }, 'está num arquivo de remessa'],
])('%s: da conta que %s, a página não manda refazer o termo que o servidor recusa', async (quem, _, como, porque) => {
  await admitir(quem)
  await confirmar(quem, await congelar(quem))
  const [conta] = await contasDe(quem)
  await banco.atualizar(`${RAIZ}/despesas/${conta!.id}`, como)
  await banco.atualizar(`${RAIZ}/funcionarios/${quem}`, { salarioCentavos: 3100_00 })
  // The page judges by the copy kept in the rescission, so that copy has to be up to date before
  // it is compared.
  await servidor.gatilhos.esperar()
  await expect(confirmar(quem, await congelar(quem))).rejects.toThrow(porque)
  await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
  const { rescisaoId } = await ler<Funcionario>(`funcionarios/${quem}`)
  const rescisao = await ler<Rescisao>(`rescisoes/${rescisaoId}`)
  expect(fraseDoQueMudou(rescisao, rescisao.mudouDepois)).toContain('a diferença se acerta à parte')
  // The same rule, fed only with the rescission's own copy of the bills, must give the reason the
  // server gave when it refused.
  expect(podeMudarOTermo({ rescisao, contas: contasDaRescisao(rescisao) }).porque).toContain(porque)
})

test('o turno numa folga que só chega depois de confirmado o termo diz-se, até o termo se refazer ou depois de pago', async () => {
  await admitir('zara')
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
  await gravar('escalas/zara', { funcionarioId: 'zara', postoId: 'p', status: 'Ativo', ...jornada })
  // Written through `banco`, with triggers on, because the review depends on what they derive from
  // the punches. The three dates used below are Sundays, days off in a 5x2 schedule.
  const baterNoDomingo = async (dia: string) => {
    for (const { id, ...batida } of batidasDoTexto('E08:00 S16:00', dia))
      await banco.gravar(`${RAIZ}/pontos/zara${dia}${id}`, { ...batida, funcionarioId: 'zara' })
    await servidor.gatilhos.esperar()
  }
  const rever = async () => {
    await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
    const { rescisaoId } = await ler<Funcionario>('funcionarios/zara')
    const rescisao = await ler<Rescisao>(`rescisoes/${rescisaoId}`)
    return fraseDoQueMudou(rescisao, rescisao.mudouDepois)
  }
  // Punched before the confirmation, this Sunday is already in the term and must not be reported.
  await baterNoDomingo('2026-10-04')
  await confirmar('zara', await congelar('zara'))
  expect(await rever()).toBe('')
  // From 08:00 to 16:00 are the 8h00 in the message. Nothing is paid yet, so the advice is to redo
  // the term, and the redone term then takes this Sunday in.
  await baterNoDomingo('2026-10-11')
  expect(await rever()).toContain('não paga: 8h00 em 11/10. Refaça o termo.')
  await confirmar('zara', await congelar('zara'))
  expect(await rever()).toBe('')
  // The redone term cancelled the earlier bills, so the one to pay has to be picked among those
  // still pending.
  const conta = (await contasDe('zara')).find(({ status }) => status === 'Pendente')!
  await banco.atualizar(`${RAIZ}/despesas/${conta.id}`, { status: 'Pago', dataPagamento: '2026-10-28' })
  await servidor.gatilhos.esperar()
  // A third Sunday, after the payment: the same kind of news now ends with a settlement apart.
  await baterNoDomingo('2026-10-18')
  expect(await rever()).toContain('não paga: 8h00 em 18/10; acerta-se à parte.')
})

test('a tabela do imposto que sai depois de pago o acerto diz-se, ainda que só mude o imposto do mês', async () => {
  await admitir('tito')
  await banco.atualizar(`${RAIZ}/funcionarios/tito`, { admissao: '2026-08-10', salarioCentavos: 8000_00 })
  await confirmar('tito', await congelar('tito', '2026-10-25'))
  const { rescisaoId } = await ler<Funcionario>('funcionarios/tito')
  const [conta] = await contasDe('tito')
  await banco.atualizar(`${RAIZ}/despesas/${conta!.id}`, { status: 'Pago', dataPagamento: '2026-10-28' })
  await servidor.gatilhos.esperar()
  // Publishes a monthly table that taxes nothing, in the collection of values shared by the
  // environments. With `desfeita` set it must be ignored, so the same line can be switched on and
  // off.
  const publicar = async (desfeita: boolean) => {
    const tabela = { ...linhasDaBase.findLast(({ chave }) => chave === 'folha.irrf.tabela_mensal')!, desfeita }
    const valor = { ...(tabela.valor as object), faixas: [{ ate_centavos: null, aliquota: 0, deduzir_centavos: 0 }] }
    await banco.gravar('fiscal_global_valores/nova', { ...tabela, linhaId: 'nova', valor })
    await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
    const rescisao = await ler<Rescisao>(`rescisoes/${rescisaoId}`)
    return fraseDoQueMudou(rescisao, rescisao.mudouDepois)
  }
  expect(await publicar(true)).toBe('')
  expect(await publicar(false)).toContain('a diferença se acerta à parte')
  // Withdrawing the table clears the sentence again, and also keeps the zero tax from reaching the
  // tests that follow.
  expect(await publicar(true)).toBe('')
})

test('a saída futura espera a rotina da manhã, que alcança os dias perdidos', async () => {
  await admitir('caio')
  // A shift published for after the last day. It is removed when the exit is concluded, which the
  // notice at the end depends on.
  const publicado = { funcionarioId: 'caio', postoId: 'p', data: somarDias(hoje(), 5), estado: 'publicado' }
  await gravar('turnos/t', publicado)
  await confirmar('caio', await congelar('caio', somarDias(hoje(), 1)))
  // The last day is tomorrow, so this morning has nothing to conclude.
  await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
  expect(await situacaoDe('caio')).toEqual(DENTRO)
  const { rescisaoId } = await ler<Funcionario>('funcionarios/caio')
  const manhaDe = (dia: string) => new Date(`${dia}T08:30:00-03:00`)
  // Moving the stored date back three days plays the part of a server that was off, without
  // waiting for the days to pass.
  await banco.atualizar(`${RAIZ}/rescisoes/${rescisaoId}`, { dtDeslig: somarDias(hoje(), -3) })
  // De madrugada, o servidor que volta faz a de uma manhã perdida: quem está no último plantão ainda bate a saída.
  await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE, manhaDe(somarDias(hoje(), -3)))
  // For the morning of the last day itself the exit is not yet in the past, so the person stays
  // in.
  expect(await situacaoDe('caio')).toEqual(DENTRO)
  // Today's run takes any pending exit dated before today, not only yesterday's, and so reaches
  // the one from three days ago.
  await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
  expect(await situacaoDe('caio')).toEqual(FORA)
  // The undo brings back record, schedule and face registration, but not the published shifts, so
  // the user is told to publish again.
  expect((await desfazer('caio')).avisos).toContain('Os turnos já publicados saíram: publique o período de novo.')
  expect(await situacaoDe('caio')).toEqual(DENTRO)
})

test('o termo confirmado antes do último dia é revisto toda manhã, até se pagar', async () => {
  await admitir('nina')
  const ultimoDia = somarDias(hoje(), 3)
  // The last day is still three days ahead, which leaves time for the records to change under a
  // confirmed term.
  await confirmar('nina', await congelar('nina', ultimoDia))
  const { rescisaoId } = await ler<Funcionario>('funcionarios/nina')
  const rever = async () => {
    await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
    return ler<Rescisao>(`rescisoes/${rescisaoId}`)
  }
  expect((await rever()).mudouDepois ?? null).toBeNull()

  const doMes = { competencia: ultimoDia.slice(0, 7), empresaId: 'e1' }
  const adiantamento = { ...doMes, dataPagamento: hoje(), linhasGuardadas: { versao: 'v', total: 1 } }
  // Dated tomorrow so that the closing falls after the confirmation just made.
  await gravar('adiantamentos_fechados/nina', { ...adiantamento, fechadoEm: `${somarDias(hoje(), 1)}T12:00:00.000Z` })
  // The advance is 40% of the R$ 3.000,00 she earned until then.
  const linha = { funcionarioId: 'nina', centavos: 1200_00, pct: 40 }
  const guardada = { ...doMes, funcionarioId: 'nina', registroId: 'nina', versao: 'v', linha }
  await gravar('adiantamentos_fechados_linhas/nina', guardada)
  const estabilidades = [{ tipo: 'gestante', em: ultimoDia }]
  // Two changes of different kinds at once: one moves the net amount, the other adds a protection
  // that was not there when the term was confirmed.
  await banco.atualizar(`${RAIZ}/funcionarios/nina`, { salarioCentavos: 3100_00, estabilidades })
  const mudou = await rever()
  // The review must arrive at the same amount as a term frozen now, so what the page announces is
  // what redoing will give.
  expect(mudou.mudouDepois).toEqual({
    liquidoCentavos: (await congelar('nina', ultimoDia)).liquidoCentavos,
    garantias: [expect.stringContaining('Gestante')],
  })
  expect(fraseDoQueMudou(mudou, mudou.mudouDepois)).toContain('Refaça o termo.')
  expect((await congelar('nina', ultimoDia)).calculo.descontos).toMatchObject([{ centavos: 1200_00 }])
  await confirmar('nina', await congelar('nina', ultimoDia))
  const refeita = await ler<Funcionario>('funcionarios/nina')
  await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
  // The redone term already holds the raise, the advance and the protection, so there is nothing
  // left to report.
  expect((await ler<Rescisao>(`rescisoes/${refeita.rescisaoId}`)).mudouDepois ?? null).toBeNull()
})

test('reabrir o 13º para outra pessoa não faz parecer que o termo o deve', async () => {
  await admitir('olga')
  const amanha = `${somarDias(hoje(), 1)}T12:00:00.000Z`
  const completo = { ano: 2026, parcela: 'anual', empresaId: 'e1', pagamentoEm: '2026-12-18' }
  const decimo = { ...completo, situacao: 'fechada', linhasGuardadas: { versao: 'v', total: 1 } }
  await gravar('decimos_fechados/2026_anual_e1', decimo)
  // She has a line in this closing, so her 13º of 2026 was handled there before the term was made.
  const linha = { funcionarioId: 'olga', primeiraParcelaCentavos: 0 }
  const guardada = { ...completo, funcionarioId: 'olga', registroId: '2026_anual_e1', versao: 'v', linha }
  await gravar('decimos_fechados_linhas/olga', guardada)
  await confirmar('olga', await congelar('olga', '2026-12-20'))
  // Only the state of the closing changes and her line stays. If the reopening were read as
  // unpaid, the review would find a 13º owed to her.
  await gravar('decimos_fechados/2026_anual_e1', { ...decimo, situacao: 'reaberta', reabertaEm: amanha })
  await servidor.rotinas.rodar('concluirSaidas', AMBIENTE_DE_TESTE)
  const { rescisaoId } = await ler<Funcionario>('funcionarios/olga')
  expect((await ler<Rescisao>(`rescisoes/${rescisaoId}`)).mudouDepois ?? null).toBeNull()
})

test('espera que se feche o que está reaberto depois de pago, e que se registre o pagamento das férias gozadas', async () => {
  await admitir('rute')
  const confirmarAgora = async () => confirmar('rute', await congelar('rute'))
  // As de antes de ela estar neste sistema, lançadas para constar, pagaram-se noutro.
  await gravar('funcionarios/rute', { ...(await ler<Funcionario>('funcionarios/rute')), pontoDesde: '2026-01-12' })
  // These holidays end before 12/01/2026, when her records here begin, so their missing payment
  // must not hold the term.
  const deAntes = { inicio: '2025-04-01', fim: '2025-04-30', diasGozados: 30, diasAbono: 0, aquisitivoDe: '2024-03-10' }
  await gravar('ferias/antes', { funcionarioId: 'rute', status: 'Programada', ...deAntes })
  const gozadas = { inicio: '2026-09-01', fim: '2026-09-30', diasGozados: 30, diasAbono: 0, aquisitivoDe: '2024-03-10' }
  await gravar('ferias/rute', { funcionarioId: 'rute', status: 'Programada', ...gozadas })
  // The September holidays fall within her time here and were enjoyed without a recorded payment,
  // so they do hold it. Cancelling them removes the obstacle.
  await expect(confirmarAgora()).rejects.toThrow('As férias de 01/09 a 30/09/2026 não têm pagamento registrado')
  await gravar('ferias/rute', { funcionarioId: 'rute', status: 'Cancelada', ...gozadas })

  // Reopened on 21/10 after closing on 19/10: what she received may still change, so the term
  // waits for it to close again.
  const reaberto = { reabertoEm: '2026-10-21T12:00:00.000Z', fechadoEm: '2026-10-19T12:00:00.000Z' }
  const doMes = { competencia: '2026-10', empresaId: 'e1' }
  const adiantamento = { ...doMes, dataPagamento: '2026-10-20', linhasGuardadas: { versao: 'v', total: 1 } }
  await gravar('adiantamentos_fechados/2026-10__e1', { ...adiantamento, ...reaberto })
  const linha = { funcionarioId: 'rute', centavos: 1200_00, pct: 40 }
  const guardada = { ...doMes, funcionarioId: 'rute', registroId: '2026-10__e1', versao: 'v', linha }
  await gravar('adiantamentos_fechados_linhas/rute', guardada)
  await expect(confirmarAgora()).rejects.toThrow('O adiantamento de 10/2026 está reaberto com esta pessoa')
  await gravar('adiantamentos_fechados/2026-10__e1', { ...adiantamento, fechadoEm: reaberto.fechadoEm })
  await confirmar('rute', await congelar('rute', undefined, { vale: '1.200,00' }))
})

test('espera pelas diferenças dos meses pagos, que depois da saída nenhuma folha paga', async () => {
  await admitir('lia')
  // Each month gets a closing with a single line, hers, since only a month paid to this person can
  // leave her a difference.
  const fecharComEla = async (competencia: string, fechadaEm: string) => {
    const [registroId, doMes] = [`${competencia}__lia`, { competencia, empresaId: 'e1' }]
    await gravar(`folhas_fechadas/${registroId}`, { ...doMes, fechadaEm, linhasGuardadas: { versao: 'v', total: 1 } })
    const linha = { funcionarioId: 'lia', r: resultadoDeTeste() }
    const guardada = { ...doMes, funcionarioId: 'lia', registroId, versao: 'v', linha }
    await gravar(`folhas_fechadas_linhas/${registroId}`, guardada)
  }
  const mudou = (competencia: string, em: string, resto = {}) =>
    gravar(`recados_do_mes_fechado/${competencia}__lia`, {
      competencia,
      funcionarioId: 'lia',
      ultimaMudancaEm: em,
      ...resto,
    })
  await fecharComEla('2026-08', '2026-09-01T12:00:00.000Z')
  await fecharComEla('2026-09', '2026-10-01T12:00:00.000Z')
  // Later than both closings, which is what makes the two months count as changed after payment.
  const depois = '2026-10-13T12:00:00.000Z'
  await mudou('2026-08', depois)
  await mudou('2026-09', depois)
  const confirmarAgora = async () => confirmar('lia', await congelar('lia'))
  await expect(confirmarAgora()).rejects.toThrow(
    '08/2026 e 09/2026 mudaram depois de pagos: na Pré-folha, lance as diferenças desta pessoa em 10/2026, ou diga que não são erro.',
  )
  // The dismissal of the warning on 14/10 is later than the change on 13/10, so August no longer
  // counts and only September is left.
  await mudou('2026-08', depois, { dispensa: { em: '2026-10-14T12:00:00.000Z' } })
  // With October closed without her, nothing more can be entered there, and the advice changes to
  // a complementary payroll.
  const semEla = { competencia: '2026-10', empresaId: 'e1', linhasGuardadas: { versao: 'v', total: 0 } }
  await gravar('folhas_fechadas/2026-10__e1', { ...semEla, fechadaEm: depois })
  await expect(confirmarAgora()).rejects.toThrow(
    '09/2026 mudou depois de pago: na Pré-folha, pague as diferenças desta pessoa numa folha complementar',
  )
  // With October open again, the difference can once more go into the month of the exit.
  await banco.semGatilhos().apagar(`${RAIZ}/folhas_fechadas/2026-10__e1`)
  await expect(confirmarAgora()).rejects.toThrow('09/2026 mudou depois de pago: na Pré-folha, lance')
  const diferenca = { origem: 'diferenca', natureza: 'diferencaSalarial', valorCentavos: 300_00, empresaId: 'e1' }
  // Entered in October for September, and created after the change, so it answers for that month.
  const lancada = {
    ...diferenca,
    funcionarioId: 'lia',
    competencia: '2026-10',
    referencia: '2026-09',
    criadoEm: '2026-10-14T12:00:00.000Z',
  }
  await gravar('lancamentos_previa/lia', { ...lancada, situacao: 'ativo' })
  await confirmarAgora()

  // Cancelada, a complementar só a paga depois de refeito o termo que a leva: ele não pode esperar por ela.
  await gravar('lancamentos_previa/lia', { ...lancada, situacao: 'cancelado' })
  // A change later than the entry makes September pending again, and the cancelled entry does not
  // answer for it.
  await mudou('2026-09', '2026-10-16T12:00:00.000Z')
  await expect(confirmarAgora()).rejects.toThrow('09/2026 mudou depois de pago: na Pré-folha, lance')
  await gravar('folhas_fechadas/2026-10__e1', { ...semEla, fechadaEm: depois })
  // The term in force still carries the cancelled difference, so redoing it is let through. The
  // new term no longer carries it, and the next attempt is therefore told to wait for the
  // complementary payroll.
  await confirmarAgora()
  await expect(confirmarAgora()).rejects.toThrow('pague as diferenças desta pessoa numa folha complementar')
})

test('não espera pelo mês pago que mudou sem deixar diferença: a falta escrita tarde já estava descontada', async () => {
  await admitir('noa')
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
  await gravar('escalas/noa', { funcionarioId: 'noa', postoId: 'p', status: 'Ativo', ...jornada })
  // This absence comes from the time records, so the payroll calculated below already discounts
  // it.
  await gravar('frequencia_ajustes/noa', { funcionarioId: 'noa', data: '2026-09-10', status: 'falta' })
  const pedido = { competencia: '2026-09', empresaId: 'e1', hoje: hoje() }
  // The month is closed with figures really calculated, not invented ones, because the comparison
  // later on recalculates it and looks for a difference.
  const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, pedido)
  const plano = planoDoFechamento(contexto)
  const dela = (await calcularMes(contexto)).pessoas.filter(({ func }) => func.id === 'noa')
  expect(dela[0]?.r.descontoFaltas).toBeGreaterThan(0)
  const linhas = dela.map(pessoa => linhaAFechar(plano, pessoa))
  const corpo = corpoDoFechamento(plano, linhas, {
    por: 'DP',
    em: '2026-10-01T12:00:00.000Z',
    pagamentoEm: '2026-10-05',
  })
  // A da outra empresa do grupo, sem ela, não é a que se refaz.
  const daOutra = { ...corpo, empresaId: 'e0', linhas: [] }
  // The closing of the other company has no lines. It is there to show that the month is compared
  // with the closing that holds her line.
  await banco.transacao(async t => {
    await gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, plano.id, corpo)
    await gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-09__e0', daOutra)
  })
  const recado = { competencia: '2026-09', funcionarioId: 'noa', ultimaMudancaEm: '2026-10-13T12:00:00.000Z' }
  await gravar('recados_do_mes_fechado/2026-09__noa', recado)
  const falta = { funcionarioId: 'noa', data: '2026-09-10', status: 'Falta' }
  // The same absence, now entered as an occurrence. The month did change after payment, but the
  // recalculation gives the same result, so it is listed as having no difference.
  await gravar('ocorrencias/noa', falta)
  const semDiferenca = () =>
    pedirAoEsocial<typeof import('./mesesSemDiferenca.acao')>({
      acao: 'mesesSemDiferenca',
      funcionarioId: 'noa',
      desligamento: '2026-10-20',
    })
  expect(await semDiferenca()).toMatchObject({ meses: ['2026-09'] })
  // Abonada, devolve-se.
  await banco.semGatilhos().apagar(`${RAIZ}/frequencia_ajustes/noa`)
  // With the absence excused, the discount made in September is owed back, and the month must hold
  // the term again.
  await gravar('ocorrencias/noa', { ...falta, status: 'Atestado' })
  expect(await semDiferenca()).toMatchObject({ meses: [] })
  await expect(confirmar('noa', await congelar('noa'))).rejects.toThrow('09/2026 mudou depois de pago')
  // Também a que lhe pagou o acerto de uma saída que uma reintegração desfez, ainda que se tenha cancelado.
  const devolvida = { funcionarioId: 'noa', natureza: 'estornoFaltasAnteriores', competencia: '2026-10' }
  const valor = { valorCentavos: 100_00, referencia: '2026-09', origem: 'diferenca' }
  // The entry that returned the discount is cancelled, yet the earlier term that carried it was
  // paid, and that payment is what counts.
  await gravar('lancamentos_previa/noa', { ...devolvida, ...valor, situacao: 'cancelado' })
  // An exit of 05/10 undone by a reintegration: the entry is in its calculation, the matching item
  // is in its term and its bill is paid. Together they show that the money reached her.
  await gravar('rescisoes/noa-antes', {
    ...{ funcionarioId: 'noa', situacao: 'confirmada', dtDeslig: '2026-10-05', reintegracao: { eventoId: 'volta' } },
    origem: { calculo: { variaveisDoMes: { lancamentos: [{ ...devolvida, id: 'noa' }] } } },
    ...{ termo: { verbas: [{ id: 'lanc-estornoFaltasAnteriores-0' }] }, contas: { custo: { situacao: 'Paga' } } },
  })
  expect(await semDiferenca()).toMatchObject({ meses: ['2026-09'] })
  // Removed so that the last step rests on the absence alone and not on this older payment.
  for (const caminho of ['rescisoes/noa-antes', 'lancamentos_previa/noa'])
    await banco.semGatilhos().apagar(`${RAIZ}/${caminho}`)
  await gravar('ocorrencias/noa', falta)
  await confirmar('noa', await congelar('noa'))
})

test('recusa a conta adulterada, o pagamento antes da saída, o mês já pago e quem não é do DP', async () => {
  await admitir('davi')
  const origem = await congelar('davi')
  // A single centavo of difference from the server's own calculation is enough to refuse.
  await expect(confirmar('davi', { ...origem, liquidoCentavos: origem.liquidoCentavos + 1 })).rejects.toThrow(
    'não conferem',
  )
  await expect(confirmar('davi', origem, { pagamentoEm: '2026-10-19' })).rejects.toThrow('O dia do pagamento')

  const doMes = { competencia: '2026-10', empresaId: 'e1' }
  await gravar('folhas_fechadas/2026-10__e1', { ...doMes, linhasGuardadas: { versao: 'v', total: 80 } })
  const linha = { funcionarioId: 'davi', r: resultadoDeTeste() }
  await gravar('folhas_fechadas_linhas/l', {
    ...doMes,
    funcionarioId: 'davi',
    registroId: '2026-10__e1',
    versao: 'v',
    linha,
  })
  // This term was frozen before the payroll closed and still pays twenty days of salary. Saying
  // that the month was checked does not make up for that.
  await expect(confirmar('davi', origem, { conferiuMesFechado: true })).rejects.toThrow('saldo de salário de novo')
  // Frozen after the closing, the term has no salary days left, so the only thing missing is the
  // statement that the month was checked.
  const semOMes = await congelar('davi')
  await expect(confirmar('davi', semOMes)).rejects.toThrow('confira o que ela já recebeu')
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(confirmar('davi', semOMes, { conferiuMesFechado: true })).rejects.toThrow()
  // None of the refusals above may leave a trace: the person is still in and there is no bill.
  expect([await situacaoDe('davi'), await contasDe('davi')]).toEqual([DENTRO, []])
})

test('de quem veio de uma empresa que não se vê, aceita-se o termo do servidor, e só ele', async () => {
  await admitir('vera')
  const certo = await congelar('vera')
  // O que a página dela calcula, sem o que está na outra empresa.
  const semAOutra = await congelar('vera', '2026-10-20', { vale: '100' })
  // Items and discounts come from a calculation that differs by an advance of R$ 100,00, as when
  // the page lacks something held by the other company.
  const visto = { ...certo, verbas: semAOutra.verbas, descontosCentavos: semAOutra.descontosCentavos }
  const limitar = async (empresasPermitidas: string[]) => {
    await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, {
      'permissoes.empresasPermitidas': empresasPermitidas,
    })
    await entrarNoTeste(servidor, 'RH')
  }
  await limitar(['e1'])
  // Without a transfer on the record there is no excuse for the mismatch, so it is refused like
  // any other.
  await expect(confirmar('vera', visto)).rejects.toThrow('não conferem')
  const passagem = { transferenciaId: 't', empresaId: 'e0', ate: '2026-05' }
  await banco.semGatilhos().atualizar(`${RAIZ}/funcionarios/vera`, { empresasAnteriores: [passagem] })
  const { liquidoCentavos } = certo
  // Neither silence nor a wrong amount counts as acceptance. The server answers with its own net
  // amount and writes nothing.
  for (const aceitoLiquidoCentavos of [null, 1])
    expect(await confirmar('vera', visto, { aceitoLiquidoCentavos })).toMatchObject({ porAceitar: { liquidoCentavos } })
  expect(await situacaoDe('vera')).toEqual(DENTRO)
  // Only the exact amount the server announced lets it through, and what is stored is the server's
  // term, not the page's.
  expect(await confirmar('vera', visto, { aceitoLiquidoCentavos: liquidoCentavos })).toMatchObject({ porAceitar: null })
  const [rescisao] = await banco.buscar<Rescisao>(`${RAIZ}/rescisoes`, { filtros: [['funcionarioId', '==', 'vera']] })
  expect(rescisao!.termo.liquidoCentavos).toBe(liquidoCentavos)
  // The RH account is shared, so the limit on companies is lifted for the tests that follow.
  await limitar([])
})

test('recusa o termo que fecha as contas, mas não sai dos registros', async () => {
  await admitir('hugo')
  const origem = await congelar('hugo')
  // Each altered input is frozen anew, so its totals add up. Only the comparison with the records
  // can show that the salary, the average or the missing holidays do not come from them.
  for (const mentira of [{ remuneracaoCentavos: 9000_00 }, { mediaCentavos: 500_00 }, { feriasVencidas: [] }])
    await expect(confirmar('hugo', congelarEntrada({ ...origem.calculo, ...mentira }))).rejects.toThrow('não conferem')
  // The opposite case: the term was right when frozen, and a raise on the record has made it old.
  await banco.atualizar(`${RAIZ}/funcionarios/hugo`, { salarioCentavos: 3100_00 })
  await expect(confirmar('hugo', origem)).rejects.toThrow('não conferem')
  const trabalhado = { avisoTrabalhado: true, dataDoAviso: '2026-09-20' }
  // What the user may type, such as an advance, the transport discount or a worked notice, does
  // not count as a mismatch.
  await confirmar('hugo', await congelar('hugo', undefined, { vale: '100', descontoVT: 40_00, ...trabalhado }))
})

test('recusa o termo de quem recebe insalubridade enquanto faltar a base dela', async () => {
  await admitir('nair')
  await banco.atualizar(`${RAIZ}/funcionarios/nair`, { insalubridadePct: 20, valeDesde: 'sempre' })
  const escolherBase = (baseInsalubridade: string) =>
    gravar('config/dp', { risco: { baseInsalubridade }, valeDesde: 'sempre' })
  // This base needs a state value that has not been entered. The term is refused instead of being
  // paid on some other base.
  await escolherBase('minimo-estadual')
  await expect(confirmar('nair', await congelar('nair'))).rejects.toThrow('falta o valor')
  await escolherBase('salario-contratual')
  await confirmar('nair', await congelar('nair'))
})

test('férias marcadas para depois da saída não tiram o saldo; faltas recusadas não tiram o avo', async () => {
  await admitir('eva')
  // The holidays would start the day after the exit, so they were not enjoyed: both completed
  // periods stay owed, with 30 days each.
  const periodo = { inicio: '2026-10-21', fim: '2026-11-19', diasGozados: 30, diasAbono: 0, aquisitivoDe: '2024-03-10' }
  await gravar('ferias/eva', { funcionarioId: 'eva', status: 'Programada', ...periodo })
  // Seventeen absences would leave 14 worked days in May, one short of the 15 that earn the
  // month's twelfth. As they were refused, May still counts.
  for (const data of datasDoPeriodo('2026-05-04', '2026-05-20'))
    await gravar(`ocorrencias/eva${data}`, { funcionarioId: 'eva', data, status: 'Falta', aprovacao: 'recusada' })
  const { calculo } = await congelar('eva')
  expect(calculo).toMatchObject({ avosDeSalario: 20, mesesSemAvo: [], aquisitivo: { faltas: 0 } })
  expect(calculo.feriasVencidas?.map(({ dias }) => dias)).toEqual([30, 30])
  // Leaving on the last day of February pays a whole month, 30 days, and not 28.
  expect((await congelar('eva', '2026-02-28')).calculo.avosDeSalario).toBe(30)
})

test('quem foi readmitida não devolve o 13º que recebeu com as férias do contrato anterior', async () => {
  await admitir('nina')
  // The first contract ended on 30/04/2026 and the current one began on 01/06/2026, so the
  // holidays of February belong to the first.
  const contratosAnteriores = [{ admissao: '2024-03-10', desligamentoEm: '2026-04-30', matricula: '1' }]
  const readmitida = { admissao: '2026-06-01', contratosAnteriores }
  await gravar('funcionarios/nina', { ...(await ler<Funcionario>('funcionarios/nina')), ...readmitida })
  const periodo = { inicio: '2026-02-02', fim: '2026-03-03', diasGozados: 30, diasAbono: 0, aquisitivoDe: '2024-03-10' }
  const valores = { adiantamento13Centavos: 1500_00 }
  await gravar('ferias/nina', { funcionarioId: 'nina', status: 'Paga', ...periodo, valores })
  const { calculo, liquidoCentavos } = await congelar('nina')
  // Twenty days of salary (R$ 2.000,00), notice (R$ 3.000,00), 6/12 of the 13º (R$ 1.500,00) and
  // 6/12 of holidays with the third (R$ 2.000,00), less R$ 155,69 and R$ 112,50 of INSS. Nothing
  // is taken off for the R$ 1.500,00 advanced under the old contract.
  expect([calculo.decimoJaPagoCentavos, liquidoCentavos]).toEqual([0, 8231_81])
})

test('morreu na véspera das férias já pagas: esse dia não é falta, e a família recebe o mesmo que sem elas', async () => {
  await admitir('beto')
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
  await gravar('escalas/beto', { funcionarioId: 'beto', postoId: 'p', status: 'Ativo', ...jornada })
  await gravar('frequencia_ajustes/beto', { funcionarioId: 'beto', data: '2026-10-20', status: 'falta' })
  const porMorte = { motivo: 'morte-do-empregado' } as const
  const semFerias = await congelar('beto', undefined, porMorte)
  const faltasDe = ({ calculo }: Origem) => calculo.variaveisDoMes?.faltas
  // The same records give one absence fewer when the reason is death, because the day of death is
  // not counted against the person.
  expect(faltasDe(semFerias)).toBe(faltasDe(await congelar('beto'))! - 1)

  const periodo = { inicio: '2026-10-21', fim: '2026-11-19', diasGozados: 30, diasAbono: 0, aquisitivoDe: '2024-03-10' }
  const valores = { adiantamento13Centavos: 1500_00, liquidoCentavos: 5179_40, porCompetencia: [] }
  await gravar('ferias/beto', { funcionarioId: 'beto', status: 'Paga', pagoEm: '2026-10-19', ...periodo, valores })
  const termo = await congelar('beto', undefined, porMorte)
  expect(termo.liquidoCentavos + valores.liquidoCentavos).toBe(semFerias.liquidoCentavos)
  // Of the R$ 5.179,40 paid for the holidays, R$ 1.500,00 was an advance of the 13º. The other R$
  // 3.679,40 appears as its own item, so the two payments together equal the term without
  // holidays.
  expect(termo.verbas).toContainEqual(expect.objectContaining({ id: 'ferias-pagas', centavos: 3679_40 }))

  await confirmar('beto', termo)
  const contas = await contasDe('beto')
  // Both bills must say that the money goes to the dependants, since either may be paid on its
  // own.
  expect(contas.map(({ observacao }) => observacao)).toEqual([1, 2].map(() => expect.stringContaining('dependentes')))
  expect(contas[0]!.valorCentavos + contas[1]!.valorCentavos).toBe(termo.liquidoCentavos)
})

test('quem mudou de posto no mês da saída recebe no termo o adicional dos dias que passou no antigo', async () => {
  await admitir('vera')
  await gravar('postos/banco', { nome: 'Banco', status: 'Ativo' })
  await gravar('postos_risco/banco', { adicionalPericulosidade: true })
  // Written first as valid from the beginning and then replaced from 11/10, so the days 1 to 10
  // stay with the post that carries the hazard allowance.
  await banco.atualizar(`${RAIZ}/escalas/vera`, { postoId: 'banco', valeDesde: 'sempre' })
  await banco.atualizar(`${RAIZ}/escalas/vera`, { postoId: 'p', valeDesde: '2026-10-11' })
  // De R$ 3.000,00, vinte avos; e de R$ 900,00, dez.
  const saldo = (await congelar('vera')).verbas.find(({ id }) => id === 'saldo')
  expect(saldo?.centavos).toBe(2300_00)
})

test('as horas pagas numa complementar entram na média do termo; as de uma cancelada, não', async () => {
  await admitir('nara')
  // The two payrolls differ only in the cancellation. The valid one spreads R$ 1.200,00 over
  // twelve months, R$ 100,00 a month; counting both would give R$ 200,00.
  for (const [id, canceladaEm] of [
    ['c1', null],
    ['c2', 'x'],
  ] as const) {
    const deQual = { competencia: '2026-05', pagamentoEm: '2026-06-20', linhasGuardadas: { versao: 'v', total: 1 } }
    await gravar(`folhas_complementares/${id}`, { ...deQual, empresaId: 'e1', canceladaEm })
    const linha = {
      funcionarioId: 'nara',
      fgtsCentavos: 96_00,
      verbas: [{ natureza: 'horaExtraAnterior', valorCentavos: 1200_00 }],
    }
    await gravar(`folhas_complementares_linhas/${id}`, {
      ...deQual,
      funcionarioId: 'nara',
      registroId: id,
      versao: 'v',
      linha,
    })
  }
  expect((await congelar('nara')).calculo.mediaCentavos).toBe(100_00)
})

test('o mês que outro sistema pagou conta na média do termo pelas batidas dele', async () => {
  await admitir('nina')
  const jornada = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', intervaloMin: 0 }
  await gravar('escalas/nina', { funcionarioId: 'nina', postoId: 'p', status: 'Ativo', ...jornada })
  // Dez noites com oito horas de R$ 13,64 a 20%: R$ 218,18 no mês, um doze avos por mês.
  for (let noite = 0; noite < 10; noite++) {
    // Every second night from 04/05 to 22/05. The seven clock hours between 22:00 and 05:00 count
    // as eight night hours, and R$ 13,64 is R$ 3.000,00 over 220 hours.
    const dia = somarDias('2026-05-04', noite * 2)
    for (const { id, ...batida } of batidasDoTexto('E19:00 +S07:00', dia))
      await banco.gravar(`${RAIZ}/pontos/nina${dia}${id}`, { ...batida, funcionarioId: 'nina' })
  }
  await servidor.gatilhos.esperar()
  expect((await congelar('nina')).calculo.mediaCentavos).toBe(18_18)
})

test('o acerto diz os dias trabalhados depois do último, e a manhã em que a última noite acaba não é um deles', async () => {
  await admitir('tina')
  for (const dia of ['2026-10-20', '2026-10-22'])
    for (const { id, ...batida } of batidasDoTexto('E19:00 +S07:00', dia))
      await banco.gravar(`${RAIZ}/pontos/tina${dia}${id}`, { ...batida, funcionarioId: 'tina' })
  await servidor.gatilhos.esperar()
  const depoisDe = async (dia: string) => (await apurarDeTeste(banco, 'tina', dia)).trabalhouDepois
  // The shift of the 20th ends on the morning of the 21st, but it belongs to the day it began, so
  // only the 22nd is reported.
  expect(await depoisDe('2026-10-20')).toEqual(['2026-10-22'])
  // Com o mês trocado, só o seguinte o mostra.
  expect(await depoisDe('2026-09-22')).toEqual(['2026-10-20', '2026-10-22'])
})

test('antes de descontar as faltas de quem não tem turno nenhum no mês, o acerto pergunta se o posto tinha relógio', async () => {
  await admitir('raul')
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
  await gravar('escalas/raul', { funcionarioId: 'raul', postoId: 'p', status: 'Ativo', ...jornada })
  // Admitted on a Wednesday and leaving on the Sunday, so the only working days are the 14th, 15th
  // and 16th, and all three look like absences.
  await gravar('funcionarios/raul', { ...(await ler<Funcionario>('funcionarios/raul')), admissao: '2026-01-14' })
  const aviso = async () => (await apurarDeTeste(banco, 'raul', '2026-01-18')).faltasSemTurno
  expect(await aviso()).toEqual([
    'Há faltas em 14/01, 15/01 e 16/01 e nenhum turno batido no mês: se a pessoa trabalhou, digite as batidas antes de confirmar.',
  ])
  for (const { id, ...batida } of batidasDoTexto('E08:00 S17:00', '2026-01-14'))
    await banco.gravar(`${RAIZ}/pontos/raul${id}`, { ...batida, funcionarioId: 'raul' })
  await servidor.gatilhos.esperar()
  // One punched shift is enough to show that there was a clock. The other two days may then be
  // real absences, and the question is dropped.
  expect(await aviso()).toEqual([])
})

test('com aumento no mês da saída, o saldo paga cada dia pelo salário dele; as outras verbas, pelo último', async () => {
  await admitir('iara')
  const muda = { salarioCentavos: 3600_00 }
  // The raise takes effect on 11/10, and `antes` keeps the salary that the earlier days are paid
  // by.
  const aumento = { aPartirDe: '2026-10-11', motivo: 'outro', em: 'x', antes: { salarioCentavos: 3000_00 }, muda }
  await banco.atualizar(`${RAIZ}/funcionarios/iara`, { ...muda, vigenciasContratuais: [aumento] })
  const { verbas, calculo } = await congelar('iara')
  // Ten days at R$ 100,00 and ten at R$ 120,00 make R$ 2.200,00. The remaining items use the last
  // salary, as the next check shows.
  expect(verbas.find(({ id }) => id === 'saldo')?.centavos).toBe(2200_00)
  expect(calculo.remuneracaoCentavos).toBe(3600_00)
})

test('o que não coube no recibo das férias, ou na folha já fechada do mês da saída, desconta-se no termo', async () => {
  await admitir('joel')
  const descontosRecorrentes = [{ id: 'd', descricao: 'Empréstimo', valorCentavos: 900_00 }]
  await banco.atualizar(`${RAIZ}/funcionarios/joel`, { descontosRecorrentes })
  const descontos = async (saida: string) =>
    (await congelar('joel', saida)).calculo.descontos?.map(({ rotulo, centavos }) => [rotulo, centavos])
  // With nothing else paid in June, the whole instalment of the loan falls on the term.
  expect(await descontos('2026-06-30')).toEqual([['Empréstimo (mensal)', 900_00]])

  const item = { descricao: 'Empréstimo (mensal)', competencia: '2026-06' }
  const valores = {
    porCompetencia: [],
    calculadoEm: '2026-05-29',
    descontos: [{ ...item, valorCentavos: 600_00 }],
    descontosQueNaoCouberam: [{ ...item, valorCentavos: 300_00 }],
  }
  const periodo = { inicio: '2026-06-01', fim: '2026-06-30', diasGozados: 30, diasAbono: 0, aquisitivoDe: '2024-03-10' }
  await gravar('ferias/joel', { funcionarioId: 'joel', status: 'Paga', pagoEm: '2026-05-29', ...periodo, valores })
  expect(await descontos('2026-06-30')).toEqual([['Empréstimo (mensal)', 300_00]])

  const doMes = { competencia: '2026-06', empresaId: 'e1' }
  await gravar('folhas_fechadas/2026-06__e1', { ...doMes, linhasGuardadas: { versao: 'v', total: 80 } })
  // Once June is closed, the amount put off by the payroll is what counts. The R$ 300,00 must
  // appear once, under the payroll's label, and not be added to the note on the receipt.
  const linha = { funcionarioId: 'joel', r: resultadoDeTeste({ descontoAdiado: 300_00 }) }
  const guardada = { ...doMes, funcionarioId: 'joel', registroId: '2026-06__e1', versao: 'v', linha }
  await gravar('folhas_fechadas_linhas/joel', guardada)
  expect(await descontos('2026-06-30')).toEqual([['Desconto que não coube na folha de 06/2026', 300_00]])
})

test('com a folha da saída fechada, o desconto que a pessoa autoriza lança-se no mês seguinte, e o termo leva-o', async () => {
  await admitir('ivo')
  const doMes = { competencia: '2026-11', empresaId: 'e1' }
  await gravar('folhas_fechadas/2026-11__e1', { ...doMes, linhasGuardadas: { versao: 'v', total: 80 } })
  // This discount was already taken in the closed November payroll, under the same id as an entry
  // written further down.
  const descontado = {
    id: 'de-antes',
    natureza: 'descontoAvulso',
    valorCentavos: 90_00,
    pedidoCentavos: 90_00,
  } as const
  const r = resultadoDeTeste({ lancamentos: [{ ...descontado, descricao: null, referencia: null }] })
  const linha = { funcionarioId: 'ivo', r }
  const guardada = { ...doMes, funcionarioId: 'ivo', registroId: '2026-11__e1', versao: 'v', linha }
  await gravar('folhas_fechadas_linhas/ivo', guardada)
  const liquido = async () => (await congelar('ivo', '2026-11-30')).liquidoCentavos
  const antes = await liquido()
  const lancar = (id: string, natureza: string, valorCentavos: number, resto = {}) => {
    const emDezembro = { funcionarioId: 'ivo', competencia: '2026-12', situacao: 'ativo', natureza, valorCentavos }
    return gravar(`lancamentos_previa/${id}`, { ...emDezembro, ...resto })
  }
  // A single discount entered for the month after the exit. No payroll will pay this person in
  // December, so the term takes it.
  await lancar('dano', 'descontoAvulso', 1200_00, { descricao: 'Dano ao portão' })
  // O que tem imposto, ou se repete, ou é de um mês que a folha pagou, fica de fora.
  await lancar('gratificacao', 'gratificacao', 500_00)
  await lancar('repete', 'descontoAvulso', 70_00, { recorrente: true })
  await lancar('de-antes', 'descontoAvulso', 90_00, { competencia: '2026-11' })
  // Of the four entries only the first lowers the net amount, by exactly its R$ 1.200,00.
  expect(await liquido()).toBe(antes - 1200_00)
  await confirmar('ivo', await congelar('ivo', '2026-11-30'), { conferiuMesFechado: true })
})

test('os dependentes e a pensão que mudaram na ficha depois da saída não mudam o termo', async () => {
  await admitir('ines')
  await banco.atualizar(`${RAIZ}/funcionarios/ines`, { dependentesIrrf: 1 })
  const { calculo } = await congelar('ines')
  // The new values hold from 01/11, after the exit on 20/10, so the same term must come out of the
  // changed record.
  const desdeNovembro = { dependentesIrrf: 2, pensaoAlimenticiaCentavos: 500_00, valeDesde: '2026-11-01' }
  await banco.atualizar(`${RAIZ}/funcionarios/ines`, desdeNovembro)
  expect((await congelar('ines')).calculo).toEqual(calculo)
  // Moved to 10/11, the exit falls after the change and the calculation uses the new values.
  expect((await congelar('ines', '2026-11-10')).calculo).toMatchObject({ dependentes: 2, pensaoCentavos: 500_00 })
})

test('o termo refeito começa com o que o DP tinha digitado', async () => {
  await admitir('gil')
  // The advance is typed as text with the currency sign and separators, and must be read as 123456
  // centavos.
  const { calculo } = await congelar('gil', undefined, {
    vale: 'R$ 1.234,56',
    descontoVT: 40_00,
    saldoFgtsCentavos: 900_00,
    indenizacaoDispensada: true,
  })
  expect(calculo.descontos?.map(({ centavos }) => centavos)).toEqual([1234_56, 40_00])
  // Turning a calculation back into choices and freezing it again must lose nothing, or redoing a
  // term would quietly drop what was typed.
  expect((await congelar('gil', undefined, escolhasDaEntrada(calculo))).calculo).toEqual(calculo)
})

test('a garantia da convenção segura a dispensa até o administrador, e só ele, liberar', async () => {
  await admitir('fabi')
  const estabilidades = [{ id: 'g', tipo: 'pos-afastamento' as const, dias: 60, afastamentoMinimoDias: 15 }]
  await gravar('config/dp', ligadas())
  for (const { id, ...dados } of SINDICATOS) await gravar(`sindicatos/${id}`, dados)
  await gravar('instrumentos/c', convencao('c', { versoes: versoes({ estabilidades }) }))
  // Fifteen days of absence reach the minimum the clause asks for. Sixty days counted from 15/09
  // end on 14/11, after the exit of 20/10.
  for (const data of datasDoPeriodo('2026-09-01', '2026-09-15')) {
    const dia = { funcionarioId: 'fabi', data, status: 'Justificada', grupoId: 'g' }
    await gravar(`ocorrencias/fabi${data}`, dia)
    await gravar(`ocorrencias_detalhe/fabi${data}`, { ...dia, motivo: 'atestado' })
  }
  const origem = await congelar('fabi')
  await expect(confirmar('fabi', origem)).rejects.toThrow('garante o emprego desta pessoa até 14/11/2026')
  const liberacao = { trava: TRAVA_DA_GARANTIA, alvo: 'funcionarios/fabi', motivo: 'decidido com o jurídico' }
  const liberar = (porUid: string) =>
    gravarDocumento(novoDocumento('liberacoes_de_trava'), { ...liberacao, porUid, porNome: null })
  // RH can confirm a dismissal but cannot lift this barrier.
  await expect(liberar(servidor.uids.RH)).rejects.toMatchObject({ code: 'permission-denied' })
  await entrarNoTeste(servidor, 'Admin')
  await liberar(servidor.uids.Admin)
  // The term frozen before the release is still good: the release removes the obstacle and changes
  // no amount.
  await confirmar('fabi', origem)
  expect(await situacaoDe('fabi')).toEqual(FORA)
})

test('quem trabalhou de noite e sai com a convenção acabada e a nova por assinar não tem o acerto feito sem que se diga', async () => {
  await admitir('olga')
  await gravar('config/dp', ligadas())
  for (const { id, ...dados } of SINDICATOS) await gravar(`sindicatos/${id}`, dados)
  const jornada = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', intervaloMin: 0 }
  await gravar('escalas/olga', { funcionarioId: 'olga', postoId: 'p', status: 'Ativo', ...jornada })
  // Only the end date of the agreement varies between calls, so a change in the notice comes from
  // that date or from the night shift added midway.
  const avisoAte = async (vigenteAte: string) => {
    await gravar('instrumentos/c', convencao('c', { versoes: versoes({}, { vigenteAte }) }))
    return (await apurarDeTeste(banco, 'olga', '2026-10-20')).convencaoVencida
  }
  // The agreement has ended, but without night work nothing in this person's pay depends on it, so
  // there is no notice.
  expect(await avisoAte('2026-09-30')).toEqual([])
  for (const { id, ...batida } of batidasDoTexto('E19:00 +S07:00', '2026-10-05'))
    await banco.gravar(`${RAIZ}/pontos/olga${id}`, { ...batida, funcionarioId: 'olga' })
  await servidor.gatilhos.esperar()
  expect(await avisoAte('2026-09-30')).toEqual([
    'A pessoa está com a convenção vencida e sem a nova: a hora extra e o noturno saem por Parâmetros DP. Cadastre a nova versão em Sindicatos e Convenções ou, se a de antes continua a valer até lá, prolongue o fim dela.',
  ])
  expect(await avisoAte('2026-12-31')).toEqual([])
})

test('o IRRF do acerto soma a folha que se paga no mesmo mês', async () => {
  await admitir('lara')
  await banco.atualizar(`${RAIZ}/funcionarios/lara`, { salarioCentavos: 4900_00 })
  const setembro = { competencia: '2026-09', empresaId: 'e1', pagamentoEm: '2026-10-06' }
  await gravar('folhas_fechadas/2026-09__e1', { ...setembro, linhasGuardadas: { versao: 'v', total: 80 } })
  // The September payroll withheld no income tax on R$ 4.900,00, although it was paid in October.
  const r = resultadoDeTeste({ baseInssCentavos: 4900_00, inss: 487_51, irrf: 0, lancamentos: [] })
  const linha = { funcionarioId: 'lara', r }
  const guardada = { ...setembro, funcionarioId: 'lara', registroId: '2026-09__e1', versao: 'v', linha }
  await gravar('folhas_fechadas_linhas/lara', guardada)
  const irrf = async (pagamentoEm: string) =>
    (await congelar('lara', '2026-10-10', { pagamentoEm })).verbas.find(({ id }) => id === 'irrf')?.centavos
  // Paid in October, the ten days of salary (R$ 1.633,33) join the R$ 4.900,00 paid on 06/10. The
  // tax on R$ 6.533,33 comes to R$ 611,39, all of it borne by the term. Paid in November they
  // stand alone and owe nothing, so the item is absent.
  expect([await irrf('2026-10-20'), await irrf('2026-11-03')]).toEqual([611_39, undefined])
  await confirmar('lara', await congelar('lara', '2026-10-10'))
})
