/*
 * Runs the people import from end to end against the test server, signed in as RH, and checks the
 * report, the stored records and the lists of companies, positions and sectors. Every test starts
 * from the same small register, rebuilt before it. A helper turns rows into the import request
 * with the register as it stands at that moment; a test may replace it with its own snapshot,
 * which is how an import working from outdated data is reproduced. Some tests also compare the
 * preview counts with what the import then does.
 */
import { utils, write } from '@e965/xlsx'
import { atualizarDocumento, consulta, gravarDocumento, lerConsulta, lerDocumento } from '@nuvem/cliente/banco'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { colecaoDoAmbiente, docDoAmbiente } from '@/data/leituras/referencias'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { ParametrosDoDp } from '../parametros'
import { PARAMETROS_DO_DP_PADRAO } from '../parametros/padrao'
import type { Empresa, Funcionario } from '../tipos'
import type { CampoDaPlanilha } from './camposDaPlanilha'
import { contarContratosDiferentes, preverImportacao } from './conferirColunas'
import { importarPessoas, type PedidoDeImportacao } from './importarPessoas'
import { lerPlanilhaDePessoas } from './lerPlanilha'

const { servidor } = await entrarNoAmbienteDeTeste('RH')

async function ler<T>(colecao: string): Promise<T[]> {
  const { docs } = await lerConsulta(consulta(colecaoDoAmbiente(colecao)))
  return docs.map(doc => ({ ...doc.data<T>(), id: doc.id }))
}
const fichas = () => ler<Funcionario>('funcionarios')
const lidas = <T>(data: T[]) => ({ data, carregando: false, erro: null })

// The server is shared by all the tests below, so people, companies and the keys collection are
// emptied before each one. What is written afterwards is the base the expectations rely on:
// Vigilante at 215_000 cents, the sector OPERACIONAL, and the company alfa.
beforeEach(async () => {
  const lote = servidor.banco.lote()
  for (const colecao of ['funcionarios', 'empresas', 'chaves_funcionarios'])
    for (const { id } of await servidor.banco.buscar(`orgs/${AMBIENTE_DE_TESTE}/${colecao}`))
      lote.apagar(`orgs/${AMBIENTE_DE_TESTE}/${colecao}/${id}`)
  await servidor.banco.escrever(lote)
  await gravarDocumento(docDoAmbiente('config', 'dp'), {
    cargos: [{ nome: 'Vigilante', salarioBaseCentavos: 215_000, cbo: '517330' }],
    departamentos: ['OPERACIONAL'],
  })
  await gravarDocumento(docDoAmbiente('empresas', 'alfa'), { nome: 'Alfa Serviços Ltda.', cnpj: '' })
})

/** Importa estas linhas; a primeira diz o campo de cada coluna. */
async function importar(
  [campos, ...linhas]: [CampoDaPlanilha[], ...string[][]],
  outros: Partial<PedidoDeImportacao> = {},
  carregadoDoBanco = true,
) {
  // Read on each call, so a second import sees the positions and sectors that the first one added
  // to the list. Row numbers start at 2 because the heading counts as row 1, which is why the
  // third data row is reported as "Linha 4".
  const guardado = (await lerDocumento(docDoAmbiente('config', 'dp'))).data<Partial<ParametrosDoDp>>()
  return importarPessoas({
    planilha: {
      colunas: campos.map((campo, indice) => ({ campo, indice, cabecalho: campo, confianca: 1, amostras: [] })),
      linhas,
      numerosDasLinhas: linhas.map((_, i) => i + 2),
    },
    cadastro: {
      parametros: { config: { ...PARAMETROS_DO_DP_PADRAO, ...guardado }, carregadoDoBanco },
      fichas: lidas(await fichas()),
      empresas: lidas(await ler<Empresa>('empresas')),
    },
    empresaPadrao: { id: 'alfa', nome: '' },
    atualizar: false,
    podeMudarBanco: true,
    aoAndar: () => {},
    parar: () => false,
    ...outros,
  })
}

const ANA = '529.982.247-25'
const BIA = '111.444.777-35'

// Row by row: 2 creates Ana, with the salary of her position because the cell is empty; 3 repeats
// her CPF, 4 is a total, 5 has no name; 6 creates Bia. Row 5 carries Bia's CPF, yet it must not
// claim it, or row 6 would be skipped as a repetition.
test('cria as pessoas, diz cada linha que ficou de fora, e da segunda vez não repete ninguém', async () => {
  const linhas: [CampoDaPlanilha[], ...string[][]] = [
    ['nome', 'cpf', 'cargo', 'setor', 'admissao', 'salario', 'empresa'],
    ['Ana  Lima', '52998224725', 'VIGILANTE', 'operacional', '5/3/2024', '', ''],
    ['Ana Repetida', ANA, '', '', '', '', ''],
    ['TOTAL', '', '', '', '', '99,00', ''],
    ['', BIA, '', '', '', '', ''],
    ['Bia Reis', BIA, 'Jardineira', 'Jardins', '31/02/2024', '1.900,50', 'alfa servicos ltda'],
  ]
  const { relatorio, aviso } = await importar(linhas)
  expect(aviso).toEqual({ texto: 'Importação concluída: 2 criado(s), 0 atualizado(s).', tipo: 'success' })
  // Only the total goes to recusados, though all three skipped rows are in deFora.
  expect(relatorio).toMatchObject({
    criados: 2,
    pulados: 3,
    erros: [],
    recusados: ['Linha 4: "TOTAL" — é a linha de total da planilha.'],
    cargosNovos: ['Jardineira'],
    deFora: [
      { linha: 3, nome: 'Ana Repetida' },
      { linha: 4, nome: 'TOTAL' },
      { linha: 5, nome: '' },
    ],
  })
  const [ana, bia] = (await fichas()).sort((a, b) => (a.nome < b.nome ? -1 : 1))
  expect(ana).toMatchObject({
    nome: 'Ana Lima',
    cpf: ANA,
    cargo: 'Vigilante',
    setor: 'OPERACIONAL',
    admissao: '2024-03-05',
    salarioCentavos: 215_000,
    empresaId: 'alfa',
    status: 'Ativo',
    vinculo: 'CLT - Prazo Indeterminado',
    pontoDesde: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
  })
  // "1.900,50" becomes 190_050 cents, and the company is matched without accents, capitals or the
  // final dot. 31/02 is no real day, so the date is left out while the rest of the row enters.
  expect(bia).toMatchObject({ cargo: 'Jardineira', setor: 'JARDINS', salarioCentavos: 190_050, empresaId: 'alfa' })
  expect(bia).not.toHaveProperty('admissao')
  expect((await lerDocumento(docDoAmbiente('config', 'dp'))).data()).toMatchObject({
    departamentos: ['JARDINS', 'OPERACIONAL'],
    cargos: [
      { nome: 'Jardineira', ativo: true },
      { nome: 'Vigilante', salarioBaseCentavos: 215_000, cbo: '517330' },
    ],
  })

  // Now all 5 rows are skipped: the same three as before, plus Ana and Bia, already on file.
  // Jardineira is in the list by now, so it is not reported as new.
  const { relatorio: segunda } = await importar(linhas)
  expect(segunda).toMatchObject({ criados: 0, pulados: 5, cargosNovos: [] })
  expect(await fichas()).toHaveLength(2)
})

// The list has one position with its abbreviation in brackets, and both ways of writing it must
// land there. The reverse case is at the end: OM enters first as a new position, so the fuller
// "Operador de Monitoramento (OM)" that follows is taken for it.
test('o cargo da lista que traz a sigla vem por ela ou por extenso, e não nasce outra vez', async () => {
  await atualizarDocumento(docDoAmbiente('config', 'dp'), {
    cargos: [{ nome: 'Auxiliar de Serviços Gerais (ASG)', ativo: true }],
  })
  const linhas: [CampoDaPlanilha[], ...string[][]] = [
    ['nome', 'cargo', 'setor'],
    ['Ana Lima', 'ASG', 'operacional'],
    ['Bia Reis', 'auxiliar de serviços gerais', 'Jardins'],
    ['Caio Nunes', 'Jardineiro', 'jardins'],
    ['Davi Luz', 'OM', 'jardins'],
    ['Eva Dias', 'Operador de Monitoramento (OM)', 'jardins'],
  ]
  const colunas = linhas[0].map((campo, indice) => ({ campo, indice, cabecalho: campo, confianca: 1, amostras: [] }))
  const listas = (await lerDocumento(docDoAmbiente('config', 'dp'))).data<ParametrosDoDp>()!
  expect(
    preverImportacao({ colunas, linhas: linhas.slice(1) as string[][] }, { fichas: [], empresas: [], listas }),
  ).toMatchObject({ cargosNovos: ['Jardineiro', 'OM'], setoresNovos: ['JARDINS'] })
  const { relatorio } = await importar(linhas)
  expect(relatorio?.cargosNovos).toEqual(['Jardineiro', 'OM'])
  expect((await fichas()).map(({ cargo }) => cargo).sort()).toEqual([
    'Auxiliar de Serviços Gerais (ASG)',
    'Auxiliar de Serviços Gerais (ASG)',
    'Jardineiro',
    'OM',
    'OM',
  ])
})

// Four CPFs cover the cases: Ana's type is understood, Bia's is not and falls to the default, Caio
// already has one on file, and Davi is paid by the day.
test('a coluna do vínculo vale para quem entra; quem tem ficha fica com o seu, e quem recebe por diária não se contrata assim', async () => {
  const [caio, davi] = ['390.533.447-05', '746.824.890-70']
  await gravarDocumento(docDoAmbiente('funcionarios', 'caio'), { nome: 'Caio Nunes', cpf: caio, vinculo: 'Estágio' })
  await gravarDocumento(docDoAmbiente('funcionarios', 'davi'), { nome: 'Davi Reis', cpf: davi, vinculo: 'Freelancer' })
  const linhas: [CampoDaPlanilha[], ...string[][]] = [
    ['nome', 'cpf', 'vinculo'],
    ['Ana Lima', ANA, 'Aprendiz'],
    ['Bia Reis', BIA, 'Intermitente'],
    ['Caio Nunes', caio, 'CLT'],
    ['Davi Reis', davi, 'CLT'],
  ]
  const { relatorio } = await importar(linhas)
  expect(relatorio).toMatchObject({
    semDizerDosVales: 2,
    aConferir: [{ nome: 'Bia Reis', motivo: 'Vínculo “Intermitente” não se entende: entrou como CLT - Efetivo' }],
    deFora: [
      { motivo: 'já está no cadastro', fichaId: 'caio' },
      { motivo: 'recebe por diária: contrate pela ficha', fichaId: 'davi' },
    ],
  })
  // With updating on, Bia's record exists and receives no type from this row, so the note changes
  // from "entrou como" to "não entrou". Ana has no note because her cell is understood and matches
  // what is stored.
  const outraVez = await importar(linhas, { atualizar: true })
  expect(outraVez.relatorio?.aConferir.map(({ nome, motivo }) => [nome, motivo])).toEqual([
    ['Bia Reis', 'Vínculo “Intermitente” não se entende: não entrou'],
    ['Caio Nunes', 'outro vínculo: mude na ficha'],
    ['Davi Reis', 'recebe por diária: contrate pela ficha'],
  ])
  expect(Object.fromEntries((await fichas()).map(({ nome, vinculo }) => [nome, vinculo]))).toEqual({
    'Ana Lima': 'Jovem Aprendiz',
    'Bia Reis': 'CLT - Prazo Indeterminado',
    'Caio Nunes': 'Estágio',
    'Davi Reis': 'Freelancer',
  })
})

// An update writes just what the row says and differs. The empty e-mail cell erases nothing, and
// the bank cell is held back because podeMudarBanco is false, which bancoMantido counts as 1.
test('acertar telefones não traz de volta quem saiu, nem troca vínculo, empresa, salário ou conta', async () => {
  const guardada = {
    nome: 'Ana Lima',
    cpf: ANA,
    status: 'Desligado',
    desligamentoEm: '2024-01-31',
    vinculo: 'Estágio',
    empresaId: 'outra',
    cargo: 'Vigilante',
    salarioCentavos: 300_000,
    email: 'ana@exemplo.com',
    banco: '341',
  }
  await gravarDocumento(docDoAmbiente('funcionarios', 'ana'), guardada)
  const linhas: [CampoDaPlanilha[], ...string[][]] = [
    ['nome', 'cpf', 'tel', 'email', 'cargo', 'banco'],
    ['Ana Lima', ANA, '21998765432', '', 'Vigilante', '1'],
  ]
  const opcoes = { atualizar: true, podeMudarBanco: false }
  expect((await importar(linhas, opcoes)).relatorio).toMatchObject({ atualizados: 1, jaEmDia: 0, bancoMantido: 1 })
  const [ana] = await fichas()
  expect(ana).toMatchObject({ ...guardada, tel: '(21) 99876-5432' })
  // jaEmDia is a part of atualizados, not a separate count: the record is found and counted, but
  // nothing in it changes.
  expect((await importar(linhas, opcoes)).relatorio).toMatchObject({ atualizados: 1, jaEmDia: 1 })
})

test('a planilha diz de que ano há férias em aberto; o dia que não serve é dito', async () => {
  const campos: CampoDaPlanilha[] = ['nome', 'cpf', 'admissao', 'feriasEmAbertoDesde', 'diasDeFeriasEmAberto']
  await importar([campos, ['Ana Lima', ANA, '10/07/2018', '', ''], ['Bia Reis', BIA, '10/07/2018', '', '']])
  // Ana's 01/07/2024 is stored as 2024-07-10, because the leave year begins on the anniversary of
  // her admission on 10/07. Bia fails twice: 45 days is not accepted, and 10/07/2010 comes before
  // she was admitted in 2018.
  const { relatorio } = await importar(
    [campos, ['Ana Lima', ANA, '', '01/07/2024', '10'], ['Bia Reis', BIA, '', '10/07/2010', '45']],
    { atualizar: true },
  )
  // Admitted five months ago, Caio is still in his first year. With 12 days open out of 30, the
  // other 18 count as already taken.
  const { relatorio: doQueCorre } = await importar([campos, ['Caio Melo', '', somarMeses(hoje(), -5), hoje(), '12']])
  expect(doQueCorre?.aConferir[0]?.motivo).toContain('18 dias contam como já tirados')
  const { relatorio: semAno } = await importar([campos, ['Davi Melo', '', '10/07/2018', '', '20']])
  expect(semAno?.aConferir[0]?.motivo).toContain('não se sabe de que ano são')
  const [ana, bia] = (await fichas()).sort((a, b) => a.nome.localeCompare(b.nome))
  expect(ana).toMatchObject({ feriasEmAbertoDesde: '2024-07-10', diasDeFeriasEmAberto: 10 })
  expect(bia).not.toHaveProperty('feriasEmAbertoDesde')
  expect(relatorio?.aConferir.map(({ linha, motivo }) => [linha, motivo])).toEqual([
    [
      3,
      'Dias de férias em aberto “45” não se entende: não entrou; férias em aberto: o dia não é de um ano deste contrato, e não entrou',
    ],
  ])
})

// Ana has an ended contract, matrícula 11, and a current one, matrícula 22. Either the old
// admission date or, without a date, the old matrícula is enough to tie the row to the ended
// contract, so salary, dates and leave are dropped while the phone still enters.
test.each<[string, [CampoDaPlanilha[], string[]]]>([
  [
    'com a admissão',
    [
      ['nome', 'cpf', 'tel', 'admissao', 'matricula', 'salario', 'feriasEmAbertoDesde', 'diasDeFeriasEmAberto'],
      ['Ana Lima', ANA, '21998765432', '01/12/2023', '11', '2.500,00', '01/12/2024', '10'],
    ],
  ],
  [
    'só com a matrícula',
    [
      ['nome', 'cpf', 'tel', 'matricula', 'salario'],
      ['Ana Lima', ANA, '21998765432', '11', '2.500,00'],
    ],
  ],
])('a planilha de antes, %s, não traz a quem foi readmitida o contrato que acabou', async (_, linhas) => {
  const guardada = {
    nome: 'Ana Lima',
    cpf: ANA,
    status: 'Ativo',
    vinculo: 'CLT',
    empresaId: 'alfa',
    matricula: '22',
    admissao: '2026-05-01',
    salarioCentavos: 300_000,
    contratosAnteriores: [{ admissao: '2023-12-01', desligamentoEm: '2026-04-10', matricula: '11' }],
  }
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/funcionarios/ana`, guardada)
  const { relatorio } = await importar(linhas, { atualizar: true })
  expect(relatorio?.aConferir.map(({ motivo }) => motivo)).toEqual([
    'a linha é do contrato que acabou em 10/04/2026: do contrato, nada entrou',
  ])
  const [ana] = await fichas()
  expect(ana).toMatchObject({ ...guardada, tel: '(21) 99876-5432' })
  expect(ana).not.toHaveProperty('feriasEmAbertoDesde')
})

// Here the admission date is that of the current contract and outweighs the old matrícula: the row
// is accepted for its salary, and the number 11 alone is held back.
test('a linha do contrato novo que ainda traz a matrícula do antigo muda o salário, e só a matrícula fica', async () => {
  const guardada = {
    ...{ nome: 'Ana Lima', cpf: ANA, status: 'Ativo', vinculo: 'CLT', empresaId: 'alfa', matricula: '22' },
    ...{ admissao: '2026-05-01', salarioCentavos: 300_000 },
    contratosAnteriores: [{ admissao: '2023-12-01', desligamentoEm: '2026-04-10', matricula: '11' }],
  }
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/funcionarios/ana`, guardada)
  const { relatorio } = await importar(
    [
      ['nome', 'cpf', 'admissao', 'matricula', 'salario'],
      ['Ana Lima', ANA, '01/05/2026', '11', '3.200,00'],
    ],
    { atualizar: true },
  )
  expect(relatorio).toMatchObject({
    erros: [],
    aConferir: [{ motivo: 'a matrícula é de um contrato que acabou: não entrou' }],
  })
  expect(await fichas()).toMatchObject([{ ...guardada, salarioCentavos: 320_000 }])
})

// Two ways of being incomplete: the settings have not come from the database, then the people are
// still loading. Importing against either could recreate what already exists, so the expected
// report is null and nobody is stored.
test('nada se grava antes de o cadastro chegar inteiro', async () => {
  const linhas: [CampoDaPlanilha[], ...string[][]] = [
    ['nome', 'cargo'],
    ['Ana Lima', 'Jardineira'],
  ]
  expect(await importar(linhas, {}, false)).toMatchObject({ relatorio: null, aviso: { tipo: 'error' } })
  const semFichas = {
    parametros: { config: PARAMETROS_DO_DP_PADRAO, carregadoDoBanco: true },
    fichas: { ...lidas<Funcionario>([]), carregando: true },
    empresas: lidas<Empresa>([]),
  }
  expect(await importar(linhas, { cadastro: semFichas })).toMatchObject({ relatorio: null })
  expect(await fichas()).toEqual([])
})

test('a empresa digitada que já existe não é criada outra vez; a nova, uma vez para todas as linhas', async () => {
  const linhas: [CampoDaPlanilha[], ...string[][]] = [
    ['nome', 'empresa'],
    ['Ana Lima', ''],
    ['Bia Reis', 'Beta Eventos'],
    ['Caio Melo', 'BETA EVENTOS'],
    ['Duda Sá', 'alfa servicos, LTDA'],
  ]
  const colunas = linhas[0].map((campo, indice) => ({ campo, indice, cabecalho: campo, confianca: 1, amostras: [] }))
  const previa = preverImportacao(
    { colunas, linhas: linhas.slice(1) },
    { fichas: [], empresas: await ler<Empresa>('empresas'), listas: PARAMETROS_DO_DP_PADRAO },
  )
  // Four people are new but just one company: the two spellings of Beta Eventos count once, under
  // the first one written, and "alfa servicos, LTDA" is found among the existing ones.
  expect(previa).toMatchObject({ novas: 4, empresasNovas: ['Beta Eventos'] })
  const naPrevia = (ficha: Partial<Funcionario>, atualizar: boolean) =>
    preverImportacao(
      { colunas: [...colunas, { ...colunas[0]!, campo: 'cpf', indice: 2 }], linhas: [['Bia Reis', 'Beta', ANA]] },
      {
        fichas: [{ id: 'bia', nome: 'Bia Reis', cpf: ANA, ...ficha }],
        empresas: [],
        listas: PARAMETROS_DO_DP_PADRAO,
      },
      atualizar,
    ).empresasNovas
  // A quem já tem ficha sem empresa, atualizar dá a da planilha.
  expect([naPrevia({}, true), naPrevia({}, false), naPrevia({ empresaId: 'alfa' }, true)]).toEqual([['Beta'], [], []])
  // The default company comes as a typed name with no id, and matches the existing one; Ana, whose
  // cell is empty, goes there. New companies are stored in capitals, unlike in the preview.
  await importar(linhas, { empresaPadrao: { id: '', nome: 'ALFA SERVICOS LTDA' } })
  const empresas = await ler<Empresa>('empresas')
  expect(empresas.map(({ nome }) => nome).sort()).toEqual(['Alfa Serviços Ltda.', 'BETA EVENTOS'])
  const beta = empresas.find(({ nome }) => nome === 'BETA EVENTOS')!.id
  expect((await fichas()).map(({ empresaId }) => empresaId).sort()).toEqual(['alfa', 'alfa', beta, beta].sort())
})

test.each([false, true])(
  'dois mandam a mesma planilha ao mesmo tempo: nada entra em dobro, e nenhuma linha falha (atualizar: %s)',
  async atualizar => {
    const linhas: [CampoDaPlanilha[], ...string[][]] = [
      ['nome', 'cpf', 'cargo', 'setor', 'empresa'],
      ['Ana Lima', ANA, 'Jardineira', 'Jardins', 'Beta Vigilância'],
      ['Bia Reis', BIA, 'Vigilante', 'Portaria', 'Beta Vigilância'],
      ['Caio Nunes', '', 'Copeira', 'Copa', 'Gama'],
    ]
    // Both imports start together, so both may read the register before either has written, and
    // each may set out to create the same people, companies and positions. Caio has no CPF to be
    // recognised by, and must still end up as one record.
    const feitas = await Promise.all([importar(linhas, { atualizar }), importar(linhas, { atualizar })])
    expect((await fichas()).map(({ nome }) => nome).sort()).toEqual(['Ana Lima', 'Bia Reis', 'Caio Nunes'])
    expect((await ler<Empresa>('empresas')).map(({ nome }) => nome).sort()).toEqual([
      'Alfa Serviços Ltda.',
      'BETA VIGILÂNCIA',
      'GAMA',
    ])
    expect((await lerDocumento(docDoAmbiente('config', 'dp'))).data<ParametrosDoDp>()).toMatchObject({
      departamentos: ['COPA', 'JARDINS', 'OPERACIONAL', 'PORTARIA'],
      cargos: [{ nome: 'Copeira' }, { nome: 'Jardineira' }, { nome: 'Vigilante' }],
    })
    expect(feitas.map(({ aviso, relatorio }) => [aviso.tipo, relatorio?.erros])).toEqual(Array(2).fill(['success', []]))
    // Which of the two creates a given person depends on timing, so the counts are added up. There
    // are three creations in total; with updating on, the two people with a CPF are also updated
    // once by the import that reached them second.
    const contar = (conta: 'criados' | 'atualizados') =>
      feitas.reduce((soma, { relatorio }) => soma + relatorio![conta], 0)
    expect([contar('criados'), contar('atualizados')]).toEqual([3, atualizar ? 2 : 0])
  },
)

test('parada no meio, diz quantas linhas faltaram; de novo, faz só essas', async () => {
  const linhas: [CampoDaPlanilha[], ...string[][]] = [
    ['nome', 'cpf'],
    ['Ana Lima', ANA],
    ['Bia Reis', BIA],
  ]
  // The first question is answered false and the second true, so Ana's row is done and Bia's is
  // left unread. The later run then skips Ana and creates Bia.
  let perguntas = 0
  const parada = await importar(linhas, { parar: () => ++perguntas > 1 })
  expect(parada).toMatchObject({ relatorio: { criados: 1, naoLidas: 1 } })
  expect((await importar(linhas)).relatorio).toMatchObject({ criados: 1, pulados: 1, naoLidas: 0 })
})

test('o salário calculado entra como a planilha o mostra, e o que entrou torto é dito com a linha da planilha', async () => {
  // Sheet rows matter here: title in 1, blank in 2, headings in 3, blank in 5. The report must
  // keep those numbers, so Bia is 6 and TOTAL is 8.
  const aba = utils.aoa_to_sheet([
    ['Relação de pessoal'],
    [],
    ['Nome', 'CPF', 'Cargo', 'Admissão', 'Salário'],
    ['Ana Lima', ANA, 'Vigilante', '05/03/2024', 1412 * 1.0697],
    [],
    ['Bia Reis', '111.444.777-00', 'Vigilante', '31/02/2024', 'a combinar'],
    ['Caio Melo', '', 'Vigilante', '', 510.416],
    ['TOTAL'],
  ])
  const planilha = await lerPlanilhaDePessoas(new Blob([write(utils.book_new(aba), { type: 'array' }) as ArrayBuffer]))
  const { relatorio } = await importar([[]], { planilha })
  const salarios = Object.fromEntries((await fichas()).map(ficha => [ficha.nome, ficha.salarioCentavos]))
  // 1412 × 1.0697 is 1510.4164, stored as 151_042 cents. The numeric cell 510.416 is 510 and a
  // fraction, not half a million, so it gives 51_042. Bia's text has no amount, and she gets the
  // 215_000 of her position.
  expect(salarios).toEqual({ 'Ana Lima': 151_042, 'Bia Reis': 215_000, 'Caio Melo': 51_042 })
  expect(relatorio?.deFora).toMatchObject([{ linha: 8 }])
  expect(relatorio?.aConferir).toEqual([
    {
      linha: 6,
      nome: 'Bia Reis',
      fichaId: (await fichas()).find(({ nome }) => nome === 'Bia Reis')?.id,
      motivo:
        'CPF “111.444.777-00” não é válido, e entrou assim; Admissão “31/02/2024” não se entende: não entrou; ' +
        'Salário “a combinar” não se entende: entrou o do cargo',
    },
  ])
})

// Bia appears twice with the same CPF: the dismissed row comes first and must not use up her
// place, or the current contract in the next row would be ignored.
test('da lista de um programa de folha entra quem lá trabalha, com o contrato de hoje, e quem saiu fica de fora', async () => {
  const planilha = await lerPlanilhaDePessoas(
    new Blob([
      `Código;Nome do Empregado;CPF;Admissão;Função;Salário;Situação;Demissão
1;Ana Lima;${ANA};01/03/2020;VIGILANTE;2.150,00;Trabalhando;
2;Bia Reis;${BIA};01/02/2018;PORTEIRO;1.700,00;Demitido;10/05/2023
87;Bia Reis;${BIA};01/08/2025;VIGILANTE;2.400,00;Trabalhando;`,
    ]),
  )
  const conferir = async () => {
    const doCadastro = { fichas: await fichas(), empresas: [], listas: PARAMETROS_DO_DP_PADRAO }
    const { novas, noCadastro } = preverImportacao(planilha, doCadastro, true)
    return [
      novas,
      noCadastro,
      contarContratosDiferentes(planilha, doCadastro.fichas, [{ nome: 'Vigilante', ativo: true }]),
    ]
  }
  expect(await conferir()).toEqual([2, 0, 0])
  const deHoje = { matricula: '87', cargo: 'Vigilante', admissao: '2025-08-01', salarioCentavos: 240_000 }
  // The second pass imports the same sheet over its own result: both records are found, and both
  // are already up to date.
  for (const contas of [{ criados: 2 }, { atualizados: 2, jaEmDia: 2 }]) {
    const { relatorio } = await importar([[]], { planilha, atualizar: true, desde: SEMPRE })
    expect(relatorio).toMatchObject({
      ...contas,
      aConferir: [],
      deFora: [{ linha: 3, nome: 'Bia Reis', motivo: 'já saiu, em 10/05/2023' }],
    })
    expect((await fichas()).find(({ nome }) => nome === 'Bia Reis')).toMatchObject(deHoje)
    expect(await conferir()).toEqual([0, 2, 0])
  }
})

test('quem a planilha dá por de saída entra, e o relatório manda pôr o dia na ficha até lá estar', async () => {
  // A day one month ahead, so Ana is still working and enters. A past day would put her among
  // those who already left.
  const dia = somarMeses(hoje(), 1)
  const planilha = await lerPlanilhaDePessoas(
    new Blob([`Nome;CPF;Situação;Demissão\nAna Lima;${ANA};Trabalhando;${dia}\nBia Reis;${BIA};Transferido;`]),
  )
  const aConferir = async () => {
    const { relatorio } = await importar([[]], { planilha, atualizar: true })
    return relatorio?.aConferir.map(({ nome, motivo }) => [nome, motivo])
  }
  const bia = ['Bia Reis', 'a planilha diz “Transferido”: confira se ainda trabalha aqui']
  const ana = [
    'Ana Lima',
    expect.stringMatching(/^sai em .*: preencha o “Último dia trabalhado” em “Saída”, na ficha$/),
  ]
  expect(await aConferir()).toEqual([ana, bia])
  const { id } = (await fichas()).find(({ nome }) => nome === 'Ana Lima')!
  // Once the leaving day is on the record, Ana's note has done its job. Bia's stays, since
  // "Transferido" brings no day to record.
  await atualizarDocumento(docDoAmbiente('funcionarios', id), { desligamentoEm: dia })
  expect(await aConferir()).toEqual([bia])
})

test('não se pergunta desde quando vale um salário que não vai entrar: o de outra linha da pessoa, ou do contrato que acabou', async () => {
  const ana = { id: 'ana', nome: 'Ana Lima', cpf: ANA, admissao: '2026-05-01', salarioCentavos: 300_000 }
  const bia = { ...ana, id: 'bia', nome: 'Bia Reis', cpf: BIA }
  const contratosAnteriores = [{ admissao: '2023-12-01', desligamentoEm: '2026-04-10', matricula: '11' }]
  const contar = async (linhas: string) => {
    const planilha = await lerPlanilhaDePessoas(new Blob([`Nome;CPF;Admissão;Salário\n${linhas}`]))
    return contarContratosDiferentes(planilha, [ana, { ...bia, contratosAnteriores }], [])
  }
  const deHoje = `Ana Lima;${ANA};01/05/2026;3.000,00\n`
  // Zero for two reasons: Ana's second row repeats her CPF and only the first, with an unchanged
  // salary, is read; Bia's row has the admission of the contract that ended.
  expect(await contar(`${deHoje}Ana Lima;${ANA};01/06/2026;1.200,00\nBia Reis;${BIA};01/12/2023;2.500,00`)).toBe(0)
  expect(await contar(`${deHoje}Bia Reis;${BIA};01/05/2026;3.200,00`)).toBe(1)
})

test('o salário da planilha vale do dia que se diz, ou corrige; outra empresa, e o contrato de quem saiu, não entram', async () => {
  const ficha = { empresaId: 'alfa', admissao: '2024-03-01', cargo: 'Vigilante', salarioCentavos: 200_000 }
  const pessoas = { ana: ANA, bia: BIA, caio: '390.533.447-05' }
  // Rewrites the three records before each pass, so the history left by the dated import is gone
  // when the SEMPRE one starts.
  const guardar = async () => {
    for (const [nome, cpf] of Object.entries(pessoas))
      await gravarDocumento(docDoAmbiente('funcionarios', nome), { nome: `${nome} Lima`, cpf, ...ficha })
    // Bia is admitted on 10/12, after the chosen day of 01/12, so for her the new salary is a
    // correction of the initial contract and not a change with a date.
    await atualizarDocumento(docDoAmbiente('funcionarios', 'bia'), { admissao: '2026-12-10' })
    await atualizarDocumento(docDoAmbiente('funcionarios', 'caio'), {
      status: 'Desligado',
      desligamentoEm: '2026-10-01',
    })
  }
  const linhas: [CampoDaPlanilha[], ...string[][]] = [
    ['nome', 'cpf', 'salario', 'empresa', 'tel'],
    ...Object.entries(pessoas).map(([nome, cpf]) => [`${nome} Lima`, cpf, '2.200,00', 'Beta', '21998765432']),
  ]
  const depoisDe = async (desde: string) => {
    await guardar()
    const { relatorio } = await importar(linhas, { atualizar: true, desde })
    expect(relatorio).toMatchObject({
      erros: [],
      aConferir: [
        { nome: 'ana Lima', motivo: 'outra empresa: transfira em eSocial → Pessoas' },
        { nome: 'bia Lima', motivo: 'outra empresa: transfira em eSocial → Pessoas' },
        { nome: 'caio Lima', motivo: 'já saiu: readmita pela ficha' },
      ],
    })
    return (await fichas()).toSorted((a, b) => (a.id < b.id ? -1 : 1))
  }
  const mudanca = { aPartirDe: '2026-12-01', muda: { salarioCentavos: 220_000 }, antes: { salarioCentavos: 200_000 } }
  const [ana, bia, caio] = await depoisDe('2026-12-01')
  expect(ana).toMatchObject({ salarioCentavos: 220_000, empresaId: 'alfa', vigenciasContratuais: [mudanca] })
  // Admitida depois desse dia, nunca teve o salário de antes.
  expect(bia).toMatchObject({ salarioCentavos: 220_000 })
  expect(caio).toMatchObject({ salarioCentavos: 200_000, tel: '(21) 99876-5432' })
  // Under SEMPRE no record gets a history: Ana's salary is corrected, and Caio's contract is left
  // alone.
  for (const semMudanca of [bia, ...(await depoisDe(SEMPRE))])
    expect(semMudanca).not.toHaveProperty('vigenciasContratuais')
  // The move to Beta was refused, so the company must not be created as a side effect.
  expect(await ler('empresas')).toHaveLength(1)
})

test.each([
  [{ vinculo: 'Freelancer' }, 'recebe por diária: contrate pela ficha'],
  [{ contratacaoCancelada: true }, 'a contratação foi cancelada: um Admin desfaz isso na ficha'],
])('a quem não tem contrato (%j), a planilha não o dá pela metade', async (comoEsta, motivo) => {
  const ficha = { nome: 'Ana Lima', cpf: ANA, ...comoEsta }
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/funcionarios/ana`, ficha)
  const { relatorio } = await importar(
    [
      ['nome', 'cpf', 'admissao', 'salario', 'tel'],
      ['Ana Lima', ANA, '01/12/2026', '2.200,00', '21998765432'],
    ],
    { atualizar: true },
  )
  expect(relatorio).toMatchObject({ atualizados: 1, aConferir: [{ nome: 'Ana Lima', motivo }] })
  const [ana] = await fichas()
  expect(ana).toMatchObject({ tel: '(21) 99876-5432', ...comoEsta })
  // Absent, not merely unchanged: the row brings an admission and a salary, and neither may reach
  // the record, nor may a status be filled in by default.
  for (const campo of ['admissao', 'salarioCentavos', 'status']) expect(ana).not.toHaveProperty(campo)
})

test('o salário novo de quem já tem histórico de contrato entra como mudança datada', async () => {
  const aumento = { aPartirDe: '2024-03-01', muda: { salarioCentavos: 300_000 }, antes: { salarioCentavos: 200_000 } }
  const guardada = { nome: 'Ana Lima', cpf: ANA, salarioCentavos: 300_000, vigenciasContratuais: [aumento] }
  await gravarDocumento(docDoAmbiente('funcionarios', 'ana'), guardada)
  await importar(
    [
      ['nome', 'cpf', 'salario'],
      ['Ana Lima', ANA, '3.200,00'],
    ],
    { atualizar: true },
  )
  // No desde is given: it is the existing history that makes the new salary a dated change,
  // starting today. The start day is not compared, as it depends on when the test runs.
  expect(await fichas()).toMatchObject([
    { salarioCentavos: 320_000, vigenciasContratuais: [aumento, { muda: { salarioCentavos: 320_000 } }] },
  ])
})

test('a promoção que se registra enquanto a importação anda fica, e diz-se que a linha não mudou o contrato', async () => {
  const ana = { nome: 'Ana Lima', cpf: ANA, admissao: '2024-03-05', cargo: 'Vigilante', salarioCentavos: 200_000 }
  await gravarDocumento(docDoAmbiente('funcionarios', 'ana'), ana)
  // Snapshot taken before the promotion and handed to the import below, which therefore works from
  // the old position and salary while the database already has the new ones.
  const cadastro = {
    parametros: { config: PARAMETROS_DO_DP_PADRAO, carregadoDoBanco: true },
    fichas: lidas(await fichas()),
    empresas: lidas(await ler<Empresa>('empresas')),
  }
  const promocao = {
    ...{ aPartirDe: '2026-11-03', motivo: 'promocao', em: '2026-11-03T12:00:00.000Z' },
    ...{
      muda: { cargo: 'Supervisora', salarioCentavos: 300_000 },
      antes: { cargo: 'Vigilante', salarioCentavos: 200_000 },
    },
  }
  const promovida = { ...promocao.muda, vigenciasContratuais: [promocao] }
  await atualizarDocumento(docDoAmbiente('funcionarios', 'ana'), promovida)
  const { relatorio } = await importar(
    [
      ['nome', 'cpf', 'tel', 'cargo', 'salario'],
      ['Ana Lima', ANA, '21998765432', 'Vigilante', '2.100,00'],
    ],
    { atualizar: true, desde: '2026-12-01', cadastro },
  )
  // The promotion wins over the row's older contract data, the phone still enters, and the case is
  // listed for a person to check instead of being counted as an error.
  expect(relatorio).toMatchObject({
    atualizados: 1,
    erros: [],
    aConferir: [{ fichaId: 'ana', motivo: expect.stringContaining('enquanto a importação andava') }],
  })
  expect(await fichas()).toMatchObject([{ ...promovida, tel: '(21) 99876-5432' }])
})

test('duas pessoas importam a mesma planilha ao mesmo tempo: o aumento entra uma vez, e nada fica por conferir', async () => {
  const ana = { nome: 'Ana Lima', cpf: ANA, admissao: '2024-03-05', cargo: 'Vigilante', salarioCentavos: 200_000 }
  await gravarDocumento(docDoAmbiente('funcionarios', 'ana'), ana)
  const linhas: [CampoDaPlanilha[], string[]] = [
    ['nome', 'cpf', 'salario'],
    ['Ana Lima', ANA, '2.100,00'],
  ]
  // Both passes use this same snapshot, in which the salary is still 200_000. That stands for two
  // people who started from the same register, without depending on timing.
  const cadastro = {
    parametros: { config: PARAMETROS_DO_DP_PADRAO, carregadoDoBanco: true },
    fichas: lidas(await fichas()),
    empresas: lidas(await ler<Empresa>('empresas')),
  }
  for (const jaEmDia of [0, 1]) {
    // In the second pass the stored salary is already the one asked for, so it counts as up to
    // date and not as a conflict to check.
    const { relatorio } = await importar(linhas, { atualizar: true, desde: '2026-12-01', cadastro })
    expect(relatorio).toMatchObject({ atualizados: 1, jaEmDia, erros: [], aConferir: [] })
  }
  expect((await fichas())[0]?.vigenciasContratuais).toHaveLength(1)
})

test('a quem muda de função pela planilha, diz-se que a ficha continua com a periculosidade', async () => {
  const vigilante = {
    admissao: '2024-03-05',
    cargo: 'Vigilante',
    salarioCentavos: 200_000,
    adicionalPericulosidade: true,
  }
  for (const [id, cpf] of Object.entries({ Ana: ANA, Bia: BIA }))
    await gravarDocumento(docDoAmbiente('funcionarios', id), { nome: id, cpf, ...vigilante })
  const { relatorio } = await importar(
    [
      ['nome', 'cpf', 'cargo'],
      ['Ana Lima', ANA, 'Recepcionista'],
      ['Bia Reis', BIA, 'Vigilante Líder'],
    ],
    { atualizar: true, desde: '2026-12-01' },
  )
  // Both have the hazard allowance and both change position, but one note is expected:
  // Recepcionista is another kind of work, while Vigilante Líder raises no doubt about the
  // allowance.
  expect(relatorio?.aConferir).toMatchObject([
    { fichaId: 'Ana', motivo: expect.stringContaining('adicional de risco da anterior') },
  ])
})
