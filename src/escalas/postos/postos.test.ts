/*
 * Checks the rules for posts: dated risk versions, what a save writes, the list of posts, and how
 * a contract's people are shared among its posts. The first tests call plain functions with a
 * fixed day. After the sign-in midway, tests also write to one shared test environment and read
 * the documents back, so they keep apart through their own document and contract ids. Many of them
 * compare three states: the form as opened, the form as edited, and what is stored at the moment
 * of saving.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { politicasDeExemplo } from '@/beneficios/convencoes/demonstracao/politicas'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { somaDe } from '@/data/empresa/somaDe'
import { naData } from '@/data/passado/passado'
import type { Contrato } from '@/faturamento/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { chaveDoDia } from '../agenda/celulas'
import { contratados } from '../agenda/efetivo'
import { lerVagas } from '../agenda/servidor/lerVagas'
import type { LinhaPrevista, Lotacao, Posto, RiscoDoPosto } from '../tipos'
import { gravarCargosDoPosto } from './cargosEquivalentes'
import { convencoesCandidatas, convencoesSoDosVales } from './convencoesDoPosto'
import { foraHoje, textoDaVolta } from './foraHoje'
import { abrirPosto, errosDoPosto, type FormularioDoPosto, postoParaGravar, riscoParaGravar } from './formularioDoPosto'
import { listaDePostos } from './listaDePostos'
import { camposComData } from './mudancaComData'
import { comecoDaReparticao, linhasARepartir, outrosQueMudam, type PostoDoContrato } from './repartirContrato'
import { riscoDoPostoNaCompetencia } from './riscoDoPosto'
import { riscosPorMarcar } from './riscoVendido'
import { esperavaOutros, gravarReparticao, linhaPrevista, puxarPrevistosDoContrato, salvarPosto } from './salvarPosto'
import { guardaOPassadoDoRisco } from './versoesDoRisco'

/**
 * Passed in wherever a function needs to know the day, so the expected dates do not move with the
 * calendar.
 */
const HOJE = '2026-06-10'
const POSTO: Posto = { id: 'p', nome: 'Portaria', clienteId: 'c' }
/**
 * `mais` is spread last, so a test can add dates or history, or replace the report.
 */
const risco = (insalubridadePct: number, mais: object = {}) =>
  ({ id: 'p', insalubridadePct, laudo: { numero: 'L1' }, ...mais }) as RiscoDoPosto
/**
 * Keeps the form as opened beside the edited one, because saving looks at what the person changed.
 * Tests replace `risco` afterwards to act as a colleague who saved in the meantime.
 */
const editar = (guardado: RiscoDoPosto | null, mudanca: Partial<FormularioDoPosto>) => {
  const aoAbrir = abrirPosto(POSTO, guardado)
  return { aoAbrir, form: { ...aoAbrir, ...mudanca }, risco: guardado }
}

test('o adicional que tinha acabado, dado outra vez, não vale para os meses em que não se pagava', () => {
  const historico = [{ ...risco(30), vigenteAte: '2026-03-31' }] as RiscoDoPosto['historico']
  // 30% was paid until March and nothing from 1 April on.
  const guardado = risco(0, { vigenteDe: '2026-04-01', historico })
  const novo = riscoParaGravar(editar(guardado, { insalubridadePct: '30' }), HOJE) as RiscoDoPosto
  // Giving 30% again today must leave May at 0: the interval becomes a past version instead of
  // being swallowed by the new one.
  expect(['2026-03-15', '2026-05-15', HOJE].map(dia => riscoDoPostoNaCompetencia(novo, dia)?.insalubridadePct)).toEqual(
    [30, 0, 30],
  )
  // Changing the percentage in place, with no new entry in the history, would erase the period at
  // 0%, so it does not count as keeping the past.
  expect(guardaOPassadoDoRisco(guardado, { ...guardado, insalubridadePct: 30 })).toBe(false)
})

// The last column is the day the old version ends, or undefined when no version should be closed.
// A start on 1 June closes it on 31 May; with no date the change starts today, the 10th, and
// closes it on the 9th. A first percentage, or a new expiry for the same report, leaves no past to
// keep.
test.each<[string, number, Partial<FormularioDoPosto>, string | undefined]>([
  ['o primeiro adicional', 0, { insalubridadePct: '20' }, undefined],
  ['a validade do mesmo laudo', 20, { laudoValidoAte: '2027-01-01' }, undefined],
  ['outro percentual, com data', 20, { insalubridadePct: '40', riscoVigenteDe: '2026-06-01' }, '2026-05-31'],
  ['o fim do adicional, sem data', 20, { insalubridadePct: '-5' }, '2026-06-09'],
  ['outro laudo', 20, { laudoNumero: 'L2' }, '2026-06-09'],
])('versão do risco: %s', (_, pct, mudanca, vigenteAte) => {
  const { historico } = riscoParaGravar(editar(risco(pct), mudanca), HOJE) as RiscoDoPosto
  // For undefined, `&&` gives undefined, which is also what a missing history maps to.
  expect(historico?.map(v => [v.insalubridadePct, v.vigenteAte])).toEqual(vigenteAte && [[20, vigenteAte]])
})

// The start of the current version is the earliest day allowed for a new one: the 4th is refused
// with a message naming the 5th, and the 5th itself passes.
test('o risco não volta para antes da versão atual, nem desfaz o que outro gravou', () => {
  const atual = risco(20, { vigenteDe: '2026-06-05' })
  const desde = (riscoVigenteDe: string) =>
    errosDoPosto(editar(atual, { insalubridadePct: '40', riscoVigenteDe }), HOJE).riscoVigenteDe
  expect([desde('2026-06-04'), desde('2026-06-05')]).toEqual([expect.stringContaining('05/06/2026'), false])
  // The form was opened at 20% and a colleague has since stored 40%. As neither edit touches the
  // percentage, the stored 40% must win over the old value in the form.
  for (const mudanca of [{ nome: 'Guarita' }, { laudoValidoAte: '2027-01-01' }])
    expect(riscoParaGravar({ ...editar(atual, mudanca), risco: risco(40) }, HOJE).insalubridadePct).toBe(40)
  // Here the form was opened with no risk at all, yet 20% is stored by the time of saving. It has
  // to go into the history, not vanish under the 40%.
  expect(riscoParaGravar({ ...editar(null, { insalubridadePct: '40' }), risco: atual }, HOJE)).toMatchObject({
    historico: [{ insalubridadePct: 20 }],
  })
})

const VIGILANTE = { cargo: 'Vigilante (armado)' }
const COM_PERICULOSIDADE = { ...VIGILANTE, adicionalPericulosidade: true }
// Marking everyone in the function settles the hazard pay, but one unmarked person is enough to
// keep it pending, and so is having nobody there. Marking the post settles it whatever the team's
// records say. "Vigilante (armado)" must match the sold function "Vigilante".
test.each<[string, Parameters<typeof riscosPorMarcar>[1], Parameters<typeof riscosPorMarcar>[2], string[]]>([
  ['sem ninguém na função', {}, [{ cargo: 'Copeira' }], ['periculosidade', 'insalubridade de 20%']],
  ['com uma ficha por marcar', {}, [COM_PERICULOSIDADE, VIGILANTE], ['periculosidade', 'insalubridade de 20%']],
  ['com as fichas marcadas', {}, [COM_PERICULOSIDADE], ['insalubridade de 20%']],
  ['com o posto marcado', { insalubridadePct: 20, adicionalPericulosidade: true }, [VIGILANTE], []],
])('o adicional que se vendeu, %s', (_, doPosto, equipe, faltam) => {
  const linha = { quantidade: 1, escala: '12x36', horaInicio: '', horaFim: '', horario: '' }
  // The last line was sold without any additional, so it must never show up among those to mark.
  const previstos = [
    { ...linha, funcao: 'Vigilante', periculosidade: true },
    { ...linha, funcao: 'Auxiliar de Limpeza', insalubridadePct: 20 },
    { ...linha, funcao: 'Copeira' },
  ]
  expect(riscosPorMarcar(previstos, doPosto, equipe).map(({ adicional }) => adicional)).toEqual(faltam)
})

test('o que está vazio ou não vale não é gravado; o Operacional não grava o que é da folha', () => {
  const vigencia = { motivo: 'contrato', vigenteDe: HOJE } as const
  // Each field holds something that should not survive as typed: stray spaces, a voucher worth
  // zero, a blank profile, a reason that discounts nothing.
  const { form } = editar(null, {
    uf: ' rj ',
    valeMesmoComRefeitorio: true,
    valeAcimaDaConvencao: [{ ...vigencia, categoria: 'asseio', tipo: 'VR', valorCentavos: 0 }],
    perfisDeBeneficio: [{ ...vigencia, perfilId: ' ' }],
    descontoDoDiaPeloContrato: { clausula: ' 9ª ', motivos: { falta: {}, atestado: { vr: true } } },
  })
  // A blank neighbourhood and an origin do not make an address, so null is stored instead of an
  // object with nothing to show.
  const gravado = postoParaGravar({ ...form, endereco: { ...form.endereco, bairro: ' ', origem: 'mapa' } }, true)
  expect(gravado).toMatchObject({ uf: 'RJ', endereco: null, valeMesmoComRefeitorio: false })
  expect([gravado.valeAcimaDaConvencao, gravado.perfisDeBeneficio]).toEqual([[], []])
  expect(gravado.descontoDoDiaPeloContrato).toEqual({ clausula: '9ª', motivos: { atestado: { vr: true } } })
  // Without payroll rights the field is left out altogether; sending it as false would still be a
  // write to something that role may not change.
  expect(postoParaGravar(form, false)).not.toHaveProperty('fechaNoFeriado')
})

test('uma convenção por base, no texto que vale no mês; acordo de empresa não entra', () => {
  // `c` is spread last, so "atual" replaces the default start date. "antiga" ended before June
  // 2026, "serra" covers a base of its own, and "acordo" is a company agreement.
  const convencoes = [
    { id: 'antiga', vigenteAte: '2025-12-31' },
    { id: 'atual', vigenteDe: '2026-01-01' },
    { id: 'serra', municipios: ['Petrópolis'] },
    { id: 'acordo', tipo: 'act', sindicatoLaboral: 'outro' },
  ].map(c => ({ uf: 'RJ', categoria: 'asseio', vigenteDe: '2025-01-01', ...c }) as ConvencaoDaBiblioteca)
  expect(convencoesCandidatas(convencoes, 'RJ', 'asseio', '2026-06').map(({ id }) => id)).toEqual(['atual', 'serra'])
})

test('quem está fora hoje, e até quando', () => {
  // A zeroed schedule without an end date: the person is out, and no return day can be given.
  const zerada = {
    postoId: 'p',
    funcionarioId: 'zerada',
    escalaZerada: [{ id: 'z', inicio: '2026-06-01', motivo: 'inss-doenca' }],
  }
  const lotacoes = [zerada, ...['ana', 'bia', 'caio'].map(funcionarioId => ({ funcionarioId }))] as Lotacao[]
  // Ana is off today and tomorrow, so her last day is the 11th; Bia is off just today and returns
  // tomorrow. Caio has no entry and must not appear in the result.
  const dias = [chaveDoDia('ana', HOJE), chaveDoDia('ana', '2026-06-11'), chaveDoDia('bia', HOJE)]
  const fora = foraHoje('p', lotacoes, new Map(dias.map(dia => [dia, 'Férias'])), HOJE)
  expect(fora.map(({ motivo, ate }) => `${motivo}: ${textoDaVolta(ate, HOJE)}`)).toEqual([
    'Escala zerada: sem previsão de volta',
    'Férias: fora até 11/06',
    'Férias: último dia — volta amanhã',
  ])
})

test('de um posto de outra empresa só se lista a gente que se vê, sem dizer que faltam as outras', () => {
  const previstos = [{ funcao: 'Vigilante', quantidade: 4 } as LinhaPrevista]
  // The keys are post ids and the values their contracts. "emprestado" belongs to someone else's
  // contract but has a person in it, and "por contratar" has no contract yet.
  const contratos = { meu: 'meu', alheio: 'alheio', emprestado: 'alheio', 'por contratar': undefined }
  const postos = Object.entries(contratos).map(([id, contratoId]) => ({
    ...POSTO,
    id,
    nome: id,
    contratoId,
    previstos,
  }))
  const escalas = [{ id: 'ana', funcionarioId: 'ana', postoId: 'emprestado', status: 'Ativo' } as Lotacao]
  const conhece = ({ contratoId }: Posto) => contratoId === 'meu'
  const linhas = listaDePostos({ postos, clientes: [], escalas, riscos: new Map(), conhece }, HOJE)
  // "alheio" drops out: unknown, under contract and with nobody visible. "emprestado" and "por
  // contratar" stay, but with 0 expected although 4 are registered, since their gaps cannot be
  // judged from here. The rows come sorted by name.
  expect(linhas.map(({ posto, lotacoes, previstos }) => [posto.id, lotacoes.length, previstos])).toEqual([
    ['emprestado', 1, 0],
    ['meu', 0, 4],
    ['por contratar', 0, 0],
  ])
})

/**
 * Shared by the tests below, which run signed in as Admin. A test that changes this user's
 * permissions has to put them back.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Admin')
const caminho = (resto: string) => `orgs/${AMBIENTE_DE_TESTE}/${resto}`

test('o efetivo vem de um contrato ativo que tenha funções, e os cargos equivalentes ficam nos dois', async () => {
  const funcoes = ['Porteiro', 'Zelador'].map(funcao => ({ funcao, quantidade: 2 }) as LinhaPrevista)
  // Just "bom" meets every condition: "vazio" has no functions, "encerrado" is no longer active
  // and "alheio" belongs to another client. The overrides come last, which is how "vazio" loses
  // the default functions.
  const contratos = [
    { id: 'vazio', funcoes: [] },
    { id: 'encerrado', status: 'Encerrado' },
    { id: 'alheio', clienteId: 'outro' },
    { id: 'bom' },
  ].map(c => ({ numero: c.id, clienteId: 'c', status: 'Ativo', funcoes, ...c }) as Contrato)
  await servidor.banco.gravar(caminho('postos/p'), { nome: 'Portaria' })
  await servidor.banco.gravar(caminho('contratos/bom'), { funcoes })
  const ler = async () => (await servidor.banco.ler<Posto>(caminho('postos/p')))!
  // The post points to the contract without functions, so it must move to the usable one and take
  // its lines; a missing shift is filled with an empty string.
  await puxarPrevistosDoContrato({ ...POSTO, contratoId: 'vazio' }, contratos, () => {})
  expect(await ler()).toMatchObject({ contratoId: 'bom', previstos: [{ funcao: 'Porteiro', escala: '' }, {}] })

  // Saved twice on purpose: "Vigia" must be listed once under Porteiro, not once per save. An
  // empty target links Copeira to nothing.
  for (const _ of [1, 2]) expect(await gravarCargosDoPosto(await ler(), { Vigia: 'Porteiro', Copeira: '' })).toBe(true)
  const contrato = await servidor.banco.ler<Contrato>(caminho('contratos/bom'))
  for (const linhas of [contrato?.funcoes, (await ler()).previstos])
    expect(linhas?.map(({ contaTambem }) => contaTambem)).toEqual([['Vigia'], undefined])
  // With the contract gone there is nowhere to write the second copy, and the answer is false
  // instead of an error.
  expect(await gravarCargosDoPosto({ ...(await ler()), contratoId: 'apagado' }, { Vigia: 'Porteiro' })).toBe(false)
})

const doContrato = (funcao: string, quantidade: number, mais = {}): LinhaPrevista => ({
  ...{ funcao, quantidade, escala: '12x36', horaInicio: '07:00', horaFim: '19:00', horario: '' },
  ...mais,
})
const quantos = ({ previstos }: Pick<PostoDoContrato, 'previstos'>) =>
  previstos?.map(({ funcao, quantidade }) => `${quantidade} ${funcao}`)

// The two Vigilante lines share the same hours and merge into one, so there are two lines to share
// out: 12 guards and 8 cleaners. The numbers typed below follow that order.
test('os postos de um contrato repartem a gente dele, e juntos nunca esperam mais do que ele tem', async () => {
  const funcoes = [doContrato('Vigilante', 10), doContrato('Faxineiro', 8), doContrato('Vigilante', 2)]
  const linhas = linhasARepartir(funcoes)
  // With nothing typed, the suggested numbers are used as if the person had accepted them.
  const repartir = (posto: PostoDoContrato, outros: PostoDoContrato[], ...digitados: number[]) => {
    const comeco = comecoDaReparticao({ linhas, posto, outros, mudaOsOutros: true }).map(({ numero }) => numero)
    const mudam = outrosQueMudam({ linhas, outros }, digitados.length ? digitados : comeco)
    return { comeco, mudam }
  }
  const portaria: PostoDoContrato = { id: 'portaria', nome: 'Portaria', previstos: funcoes }
  const doca: PostoDoContrato = { id: 'doca', nome: 'Doca' }
  // Portaria already expects everybody, so the newcomer starts from zero.
  expect(repartir(doca, [portaria]).comeco).toEqual([0, 0])
  const [comADoca] = repartir(doca, [portaria], 8, 0).mudam
  // Eight guards leave Portaria, whose 12 fall to 4. They all come out of the first guard line, 10
  // to 2, and the line of 2 is untouched.
  expect(quantos(comADoca!)).toEqual(['2 Vigilante', '8 Faxineiro', '2 Vigilante'])
  const docaPronta = { ...doca, previstos: [doContrato('Vigilante', 8)] }
  const [comALimpeza] = repartir(
    { id: 'l', nome: 'Limpeza' },
    [docaPronta, { ...portaria, previstos: comADoca!.previstos }],
    0,
    8,
  ).mudam
  // Taking the 8 cleaners changes Portaria alone, and its cleaner line disappears instead of
  // staying at zero. Doca's 8 guards and Portaria's 4 already fit the contract's 12.
  expect([comALimpeza?.antes.id, quantos(comALimpeza!)]).toEqual(['portaria', ['2 Vigilante', '2 Vigilante']])

  // Depois de se ter puxado tudo para os dois, o que o contrato já não tem sai, e o horário novo não os solta dele.
  const antigo = {
    ...portaria,
    previstos: [doContrato('Vigilante', 12, { horaInicio: '06:00' }), doContrato('Copeira', 1)],
  }
  // Both posts expect all 12 guards. When Doca keeps 9, the older post is left with 3, still at
  // its own 06:00 start, and the Copeira that the contract no longer has goes away.
  const mudado = repartir({ ...doca, previstos: funcoes }, [antigo], 9, 8)
  expect(mudado.comeco).toEqual([12, 8])
  expect(mudado.mudam).toMatchObject([{ saem: ['Copeira'], previstos: [{ quantidade: 3, horaInicio: '06:00' }] }])

  // Só se pergunta desde quando ao posto que já esperava outra gente.
  const espera = (...previstos: LinhaPrevista[]) =>
    esperavaOutros({ ...doca, previstos } as Posto, { funcoes } as Contrato)
  // Expecting nobody yet, or exactly what the contract has, is not a change from other people; a
  // single guard is.
  expect([espera(), espera(...funcoes), espera(doContrato('Vigilante', 1))]).toEqual([false, false, true])
})

test('o contrato de 20 pessoas repartido por três postos pede 20 na véspera, e não 20 em cada um', async () => {
  const diurno = { escala: '5x2', horaInicio: '08:00', horaFim: '17:00' }
  const contrato = {
    ...{ id: 'tres', numero: 'CT-0001', clienteId: 'tres', valorMensalCentavos: 0, status: 'Ativo' },
    funcoes: [doContrato('Vigilante', 12, diurno), doContrato('Faxineiro', 8, diurno)],
  } as Contrato
  const doTres = { clienteId: 'tres', contratoId: 'tres', status: 'Ativo' }
  // Portaria starts with all 20, as if the whole contract had been pulled into it.
  await servidor.banco.gravar(caminho('postos/Portaria'), {
    ...doTres,
    nome: 'Portaria',
    previstos: contrato.funcoes!.map(linhaPrevista),
  })
  for (const nome of ['Doca', 'Limpeza']) await servidor.banco.gravar(caminho(`postos/${nome}`), { ...doTres, nome })
  const lerPostos = () => servidor.banco.buscar<Posto>(caminho('postos'), { filtros: [['contratoId', '==', 'tres']] })

  const linhas = linhasARepartir(contrato.funcoes!)
  // The posts are read again on each turn, because saving Doca's share also changes Portaria, and
  // Limpeza's share must start from that result.
  for (const [id, numeros] of Object.entries({ Doca: [8, 0], Limpeza: [0, 8] })) {
    const postos = await lerPostos()
    const outros = postos.filter(posto => posto.id !== id)
    // Lines left at zero are removed, so Doca expects no cleaners instead of zero of them.
    const previstos = linhas
      .map((linha, i) => ({ ...linhaPrevista(linha), quantidade: numeros[i]! }))
      .filter(contratados)
    const posto = postos.find(um => um.id === id)!
    await gravarReparticao(contrato, posto, previstos, outrosQueMudam({ linhas, outros }, numeros), SEMPRE)
  }
  // Portaria goes from 12 guards and 8 cleaners to 4 guards: 4 + 8 + 8 makes the contract's 20.
  expect(Object.fromEntries((await lerPostos()).map(posto => [posto.id, quantos(posto)]))).toEqual({
    Portaria: ['4 Vigilante'],
    Doca: ['8 Vigilante'],
    Limpeza: ['8 Faxineiro'],
  })
  const [vagas] = await lerVagas(servidor.banco, AMBIENTE_DE_TESTE, '2026-11-10')
  // The environment has other posts as well, so just these three are added up. Nobody is assigned
  // to them, which makes every expected place a vacancy.
  const daqui = vagas!.porPosto.filter(({ postoId }) => ['Portaria', 'Doca', 'Limpeza'].includes(postoId))
  expect(somaDe(daqui, ({ vagos }) => vagos)).toBe(20)
})

test('quem só cuida de alguns postos fica com o que está livre', () => {
  const linhas = linhasARepartir([doContrato('Vigilante', 12)])
  // `outros` is a single nameless entry with the sum of the posts this person cannot see, and
  // `mudaOsOutros` is false because nothing can be taken from them.
  const comeco = (tem: number, nosOutros: number) =>
    comecoDaReparticao({
      linhas,
      posto: { id: 'doca', nome: 'Doca', previstos: [doContrato('Vigilante', tem)] },
      outros: [{ id: '', nome: 'outros postos', previstos: [doContrato('Vigilante', nosOutros)] }],
      mudaOsOutros: false,
    })
  // Of 12, the others hold 7, so 5 are free, though the post has just 2 now. When the others
  // already hold all 12, the post keeps the 4 it has but cannot grow.
  expect([comeco(2, 7), comeco(4, 12)]).toEqual([[{ numero: 5, maximo: 5 }], [{ numero: 4, maximo: 4 }]])
})

test('o servidor soma o que os outros postos do contrato esperam, para quem não os vê', async () => {
  const espera = noServidor<typeof import('./servidor/efetivoNosOutrosPostos.funcao')>('efetivoNosOutrosPostos')
  await servidor.banco.gravar(caminho('contratos/repartido'), { clienteId: 'c' })
  const gravar = (id: string, quantidade: number, mais = {}) =>
    servidor.banco.gravar(caminho(`postos/${id}`), {
      ...{ nome: id, clienteId: 'c', contratoId: 'repartido', previstos: [doContrato('Vigia', quantidade)], ...mais },
    })
  await Promise.all([gravar('doca', 3), gravar('patio', 5), gravar('fechado', 7, { status: 'Inativo' })])
  // Restricts the user to "doca", so that the posts being added up are ones this person cannot
  // read.
  await servidor.banco.atualizar(caminho(`usuarios/${servidor.uids.Admin}`), {
    'permissoes.postosPermitidos': ['doca'],
  })
  // Only "patio" counts: the post asked about is left out, and so is the inactive one with its 7.
  expect(await espera({ postoId: 'doca', contratoId: 'repartido' })).toMatchObject({
    outros: 1,
    previstos: [{ quantidade: 5 }],
  })
  // The total is given just to those who may see the post they ask about; otherwise any id would
  // reveal headcounts.
  await expect(espera({ postoId: 'patio', contratoId: 'repartido' })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  await servidor.banco.atualizar(caminho(`usuarios/${servidor.uids.Admin}`), { 'permissoes.postosPermitidos': [] })
})

// The city comes from the address unless another was chosen. With another state chosen, Niterói is
// not filled in, since it belongs to RJ; `toEqual` accepts the missing city as undefined, but
// would reject null.
test.each([
  ['nada', {}, { uf: 'RJ', municipio: 'Niterói' }],
  ['outra cidade', { municipio: 'Maricá' }, { uf: 'RJ', municipio: 'Maricá' }],
  ['outro estado', { uf: 'SP' }, { uf: 'SP' }],
])(
  'o posto gravado com o endereço fica na cidade dele, se não se escolheu outra: escolhe-se %s',
  async (_, escolhido, lugar) => {
    const endereco = { ...abrirPosto(null).endereco, municipio: 'Niterói', uf: 'RJ' }
    await servidor.banco.gravar(caminho('postos/com-endereco'), { nome: 'Cais', clienteId: 'c', endereco })
    const aoAbrir = abrirPosto({ nome: 'Cais', clienteId: 'c', endereco })
    const edicao = { aoAbrir, form: { ...aoAbrir, ...escolhido }, risco: null, daFolha: true }
    await salvarPosto(edicao, 'com-endereco', () => {})
    const { uf, municipio } = (await servidor.banco.ler<Posto>(caminho('postos/com-endereco')))!
    expect({ uf, municipio }).toEqual(lugar)
  },
)

const DO_ENDERECO = { uf: 'RJ', municipio: 'Niterói' }
// The columns are what was stored when the form opened, what changed in the database since then,
// and the edit made to the address. The city follows a move only if it was the address's city; one
// chosen apart from it, before or meanwhile, stays.
test.each([
  ['o posto se mudou', DO_ENDERECO, DO_ENDERECO, { municipio: 'Rio de Janeiro' }, 'Rio de Janeiro'],
  ['trabalha-se noutra cidade, e só a rua mudou', { municipio: 'Maricá' }, {}, { logradouro: 'Rua B' }, 'Maricá'],
  ['um colega escolheu a cidade com a janela aberta', {}, { uf: 'RJ', municipio: 'Maricá' }, {}, 'Maricá'],
])('a cidade do posto segue o endereço, e não desfaz a escolhida: %s', async (_, antes, depois, mudanca, municipio) => {
  const endereco = { ...abrirPosto(null).endereco, ...DO_ENDERECO }
  const guardado = { nome: 'Cais', clienteId: 'c', endereco, ...antes }
  await servidor.banco.gravar(caminho('postos/de-mudanca'), { ...guardado, ...depois })
  const aoAbrir = abrirPosto(guardado)
  // The new name gives the save something to write even when the address is unchanged, and shows
  // that it went through.
  const form = { ...aoAbrir, nome: 'Cais Norte', endereco: { ...aoAbrir.endereco, ...mudanca } }
  await salvarPosto({ aoAbrir, form, risco: null, daFolha: true }, 'de-mudanca', () => {})
  expect(await servidor.banco.ler(caminho('postos/de-mudanca'))).toMatchObject({ nome: 'Cais Norte', municipio })
})

test('o que muda no posto muda numa data; a convenção que faltava escolher, essa sempre foi', async () => {
  const guardado = { nome: 'Cais', clienteId: 'c', fechaNoFeriado: true, convencoes: { vigilancia: 'v' } }
  await servidor.banco.gravar(caminho('postos/vivido'), guardado)
  const aoAbrir = abrirPosto(guardado)
  const form = { ...aoAbrir, contratoId: 'novo', fechaNoFeriado: false, convencoes: { vigilancia: 'v', asseio: 'a' } }
  // The contract goes from none to one and asseio gains its first convention; neither is a change
  // from one value to another, so just the holiday setting needs a date.
  expect(camposComData(aoAbrir, form)).toEqual(['fechaNoFeriado'])
  // Dropping the vigilância convention replaces a choice already made, and that does need one.
  expect(camposComData(aoAbrir, { ...form, convencoes: {} })).toEqual(['fechaNoFeriado', 'convencoes'])
  await salvarPosto({ aoAbrir, form, risco: null, daFolha: true, valeDesde: '2026-12-01' }, 'vivido', () => {})
  const posto = (await servidor.banco.ler<Posto>(caminho('postos/vivido')))!
  const { convencoes } = form
  // On the eve of the change the holiday setting is still the old one, while the contract and the
  // conventions already read as new, because filled-in gaps hold for the past too.
  expect(naData(posto, '2026-11-30')).toMatchObject({ convencoes, contratoId: 'novo', fechaNoFeriado: true })
  // The document itself carries the current value; the earlier one is reached just through the
  // date.
  expect(posto.fechaNoFeriado).toBe(false)
})

test('o posto também escolhe entre as convenções que só existem como regra dos vales', () => {
  const daTabela = [{ id: 'convencao-vigilancia' }, { id: 'convencao-asseio' }] as ConvencaoDaBiblioteca[]
  // Conventions already in the library are left out, so none is offered twice; what remains are
  // those known just from the voucher policies.
  expect(convencoesSoDosVales(politicasDeExemplo('2026-06-10'), daTabela).map(({ id }) => id)).toEqual([
    'convencao-caxias',
    'convencao-baixada',
  ])
})
