/*
 * Pins down the wording and content of audit entries, from single field labels to whole records.
 * Most cases feed a stored record and a partial patch through the comparison and check the
 * resulting texts, since those texts are what the trail keeps. The rest cover what must not be
 * lost or shown: money fields among many changes, secrets, face numbers, and the name and owner of
 * a record when the patch does not bring them.
 */
import { apagarCampo, horaDoServidor, unirNaLista } from '@nuvem/cliente/banco'
import { Instante } from '@nuvem/comum/valores'
import { describe, expect, test } from 'vitest'
import { alvoDoRegistro } from './alvo'
import { rotuloDoCampo, textoDoValor } from './campos'
import { diferencasDeCampos } from './diferencas'
import { diferencasDaEquipe } from './diferencasDaEquipe'
import { montarRegistroDeAuditoria, registroManualDeAuditoria } from './registro'

const MARTA = { uid: 'u1', nome: 'Marta', email: 'marta@alfa.example', role: 'Admin' }
/**
 * Holds one value of each awkward kind: cents, a date, a nested map, a list and an Instante. Cases
 * below patch it, so changing a value here changes their expected texts.
 */
const GUARDADO = {
  nome: 'Ana Souza',
  cargo: 'Vigilante',
  salarioCentavos: 198_000,
  admissao: '2024-03-01',
  ativo: true,
  endereco: { cidade: 'Niterói', uf: 'RJ' },
  cursos: ['a'],
  atualizadoEm: Instante.deMillis(0),
}
/**
 * Passes only the patch as `depois`, the way a partial write does; the result is null when nothing
 * changed.
 */
const alterar = (patch: object) =>
  montarRegistroDeAuditoria(
    { acao: 'alteracao', colecao: 'funcionarios', docId: 'f1', antes: GUARDADO, depois: patch },
    MARTA,
  )

describe('diferenças', () => {
  // Each row is a title, a patch over GUARDADO and the expected 'campo: antes → depois' texts. The
  // first row uses the record as its own patch. Non-breaking spaces, which formatted money
  // contains, are turned into plain ones before comparing.
  test.each([
    ['nada muda', GUARDADO, []],
    ['um mapa com os campos noutra ordem é o mesmo', { endereco: { uf: 'RJ', cidade: 'Niterói' } }, []],
    ['vazio onde nada havia não é mudança', { apelido: '', complemento: null }, []],
    [
      'carimbos e ligações técnicas não contam',
      { atualizadoEm: horaDoServidor(), vistoPorUid: 'x', _rev: 2, vagaVistaEm: 'y' },
      [],
    ],
    [
      'o id que diz de onde sai o dinheiro, ou quanto se paga, é o que mudou',
      { categoriaId: 'luz', centroCustoId: 'sede', contaBancariaId: 'itau', perfilBeneficioId: 'asg' },
      ['Categoria: — → luz', 'Centro de custo: — → sede', 'Conta bancária: — → itau', 'Perfil de benefícios: — → asg'],
    ],
    ['só se fala dos campos que vieram', { cargo: 'Líder' }, ['Cargo: Vigilante → Líder']],
    [
      'dinheiro e dia',
      { salarioCentavos: 214_530, admissao: '2024-03-04' },
      ['Salário: R$ 1.980,00 → R$ 2.145,30', 'Admissão: 01/03/2024 → 04/03/2024'],
    ],
    [
      'marcas do banco',
      { cargo: apagarCampo(), cursos: unirNaLista('a', 'b') },
      ['Cargo: Vigilante → —', 'Cursos: a → a, b'],
    ],
    ['dentro de um mapa', { 'endereco.cidade': 'Maricá' }, ['Endereço: cidade: Niterói → Maricá']],
    ['um segredo nunca aparece', { senhaDoPortal: 'abc' }, ['Senha do portal: — → ••••']],
  ])('%s', (_, patch, mudancas) =>
    expect(
      diferencasDeCampos(GUARDADO, patch).map(m => `${m.campo}: ${m.antes} → ${m.depois}`.replaceAll('\u00A0', ' ')),
    ).toEqual(mudancas),
  )

  // The entry still needs its owner: for 'funcionarios' it is the document's own id, since the
  // record has no funcionarioId.
  test('de um registro apagado não se comparam campos', () =>
    expect(
      montarRegistroDeAuditoria(
        { acao: 'exclusao', colecao: 'funcionarios', docId: 'f1', antes: GUARDADO, depois: null },
        MARTA,
      ),
    ).toMatchObject({
      resumo: 'Excluiu colaborador "Ana Souza"',
      mudancas: [],
      funcionarioId: 'f1',
    }))

  // The exception to the rule above, for the collection that guardaOQueDizia names.
  test('do abastecimento apagado fica de quanto era', () =>
    expect(
      montarRegistroDeAuditoria(
        { acao: 'exclusao', colecao: 'abastecimentos', docId: 'a1', antes: { valorCentavos: 5_000_00 }, depois: null },
        MARTA,
      )?.mudancas,
    ).toEqual([{ campo: 'Valor', antes: expect.stringContaining('5.000,00'), depois: '—' }]))
})

// Covers the 'Centavos' suffix being dropped and a dotted path being read level by level.
test.each([
  ['situacaoDoRegistro', 'Situação do registro'],
  ['valorTotalCentavos', 'Valor total'],
  ['endereco.uf', 'Endereço: UF'],
  ['categoria', 'Categoria'],
])('o campo %s se lê "%s"', (campo, rotulo) => expect(rotuloDoCampo(campo)).toBe(rotulo))

// The field decides how a number reads: 35,200,000 under 'receitaMeta' is cents, so R$ 352.000,00,
// while 'matricula' gets a thousands separator and 'anoModelo' does not.
test.each([
  ['receitaMeta', { '11': 35_200_000 }, '11: R$ 352.000,00'],
  ['valores.cus-salario.11', 35_200_000, 'R$ 352.000,00'],
  ['valores', { servicoCentavos: 100, issPct: 5 }, 'Serviço: R$ 1,00; ISS pct: 5'],
  ['matricula', 35_200, '35.200'],
  ['anoModelo', 2026, '2026'],
])('%s com %j se lê "%s"', (campo, valor, texto) =>
  expect(textoDoValor(campo, valor).replaceAll('\u00A0', ' ')).toBe(texto),
)

test('de uma lista, ou de um mapa comprido, conta-se o que mudou lá dentro', () => {
  const itens = [
    { id: 'a', descricao: 'Portaria', valorCentavos: 500_000, postoHash: 'x' },
    { id: 'b', descricao: 'Limpeza', valorCentavos: 300_000 },
  ]
  // Forty notes are enough for both versions to read the same once turned into text; if the texts
  // differed, the whole field would be reported instead of the one note.
  const notas = Object.fromEntries(Array.from({ length: 40 }, (_, i) => [`nota${i}`, 'muito bem']))
  const antes = { itens, notas, senhas: { wifi: 'velha' } }
  const portaria = { ...itens[0], valorCentavos: 450_000, postoHash: 'y' }
  const mudancas = (depois: object) =>
    diferencasDeCampos(antes, depois).map(m => `${m.campo}: ${m.antes} → ${m.depois}`.replaceAll('\u00A0', ' '))
  // The items swapped places, but they are matched by id, so only the changed value is told. The
  // new postoHash is ignored.
  expect(mudancas({ itens: [itens[1], portaria] })).toEqual(['Itens · Portaria: valor: R$ 5.000,00 → R$ 4.500,00'])
  // Items of the new list come first and removed ones after, which puts 'Jardim' before 'Limpeza'.
  expect(mudancas({ itens: [itens[0], { id: 'c', descricao: 'Jardim', valorCentavos: 100 }] })).toEqual([
    'Itens · Jardim: — → Descrição: Jardim; Valor: R$ 1,00',
    'Itens · Limpeza: Descrição: Limpeza; Valor: R$ 3.000,00 → —',
  ])
  expect(mudancas({ notas: { ...notas, nota39: 'mal' } })).toEqual(['Notas: nota39: muito bem → mal'])
  // Only an ignored field differs, so looking inside finds nothing to tell and the entry falls
  // back to the whole list, still recording that something changed.
  expect(mudancas({ itens: [{ ...itens[0], postoHash: 'y' }, itens[1]] })).toEqual(['Itens: 2 itens → 2 itens'])
  // Both masked texts are equal, so the comparison goes inside and names the key without showing
  // either value.
  expect(mudancas({ senhas: { wifi: 'nova' } })).toEqual(['Senhas: wifi: •••• → ••••'])
})

/**
 * Fixed numbers from a sine, so each run compares the same two lists and different arguments give
 * different ones.
 */
const rosto = (quem: number) => Array.from({ length: 128 }, (_, i) => Math.sin(i * quem))
const linhas = (valorCentavos: number) => Array.from({ length: 3_000 }, (_, i) => ({ id: `p${i}`, valorCentavos }))
const comprido = 'x'.repeat(290)
// In the duplicate case the second item is keyed 'a#1', so it does not overwrite the first and
// only place 1 shows a change. In the last case the new fields are put in the old order before
// being turned into text; without that, the mere change of order would report the whole map.
test.each<[string, object, object, string[]]>([
  [
    'os números de um rosto nunca se escrevem',
    { descriptor: rosto(1), amostras: [{ d: rosto(1) }] },
    { descriptor: rosto(2), amostras: [{ d: rosto(2) }] },
    ['Descriptor: 128 itens → 128 itens', 'Amostras · 1: d: 128 itens → 128 itens'],
  ],
  [
    'a chave de um mapa pode ser um nome com pontos',
    { notas: { 'Alfa Ltda.': 1 } },
    { notas: { 'Alfa Ltda.': 2 } },
    ['Notas: Alfa ltda.: 1 → Alfa ltda.: 2'],
  ],
  [
    'dois itens com o mesmo id são dois',
    { itens: [{ id: 'a', dias: 1 }, { id: 'a' }] },
    { itens: [{ id: 'a', dias: 3 }, { id: 'a' }] },
    ['Itens · 1: dias: 1 → 3'],
  ],
  [
    'de um mapa comprido, que o banco devolve noutra ordem, só se conta o que mudou',
    { textos: { inicio: comprido, meio: comprido, dias: 1 } },
    { textos: { meio: comprido, inicio: comprido, dias: 2 } },
    ['Textos: dias: 1 → 2'],
  ],
])('%s', (_, antes, depois, mudancas) =>
  expect(diferencasDeCampos(antes, depois).map(m => `${m.campo}: ${m.antes} → ${m.depois}`)).toEqual(mudancas),
)

test('milhares de linhas que mudam não deixam de fora os outros campos', () => {
  // Of 3,000 changed lines, 30 are detailed and one entry counts the other 2,970. Those 31 entries
  // exceed the limit of 30, so the field goes after 'Situação' although the patch names it first.
  const mudancas = diferencasDeCampos({ linhas: linhas(1), situacao: 'a' }, { linhas: linhas(2), situacao: 'b' })
  expect(mudancas[0]).toEqual({ campo: 'Situação', antes: 'a', depois: 'b' })
  expect(mudancas.at(-1)).toEqual({ campo: 'Linhas: outras mudanças', antes: '—', depois: '2970' })
})

// Both fields are null in the patch, so the name and the owner can only come from the earlier
// version.
test('o registro que perde o número e o dono conta-se com os que tinha', () => {
  const antes = { numero: 'NF 12', funcionarioId: 'f1' }
  expect(
    montarRegistroDeAuditoria(
      { acao: 'alteracao', colecao: 'despesas', docId: 'd', antes, depois: { numero: null, funcionarioId: null } },
      MARTA,
    ),
  ).toMatchObject({ alvo: 'NF 12', funcionarioId: 'f1' })
})

test('a chave que mudou fica na entrada, ainda que centenas de campos mudem com ela', () => {
  // 900 values of 100 characters make 90,000, far above the 24,000 of MAIOR_ENTRADA, so not all of
  // them fit. chavePix is the last key of the patch and survives because the money fields are
  // sorted to the front.
  const outros = Object.fromEntries(Array.from({ length: 900 }, (_, i) => [`campo${i}`, 'x'.repeat(100)]))
  const agora = { ...outros, chavePix: 'b' }
  const entrada = montarRegistroDeAuditoria(
    { acao: 'alteracao', colecao: 'fornecedores', docId: 'f', antes: { chavePix: 'a' }, depois: agora },
    MARTA,
  )
  expect(entrada?.mudancas).toContainEqual({ campo: 'Chave pix', antes: 'a', depois: 'b' })
})

test('o resumo nomeia três campos e conta os outros', () => {
  const patch = { nome: 'Ana Lima', cargo: 'Líder', ativo: false, cursos: [], admissao: '2024-03-02' }
  // Five fields change, named in patch order: three by label, the remaining two as '+2'. The
  // target already carries the new name.
  expect(alterar(patch)).toMatchObject({
    resumo: 'Alterou colaborador "Ana Lima": Nome, Cargo, Ativo +2',
    setor: 'RH',
    quemNome: 'Marta',
    funcionarioId: 'f1',
  })
  // Outside support the property must be absent, not false.
  expect(alterar(patch)).not.toHaveProperty('modoSuporte')
  // Writing the value already stored yields no entry at all.
  expect(alterar({ cargo: 'Vigilante' })).toBeNull()
})

// The records hold only the status, so the day in each sentence has to come from the end of the
// document id.
test.each([
  ['criacao', null, { status: 'falta' }, 'Marcou o dia 10/03/2024 como Falta'],
  ['alteracao', { status: 'falta' }, { status: 'abono' }, 'Alterou o dia 10/03/2024 de Falta para Abono'],
  ['exclusao', { status: 'abono' }, null, 'Removeu o lançamento manual do dia 10/03/2024 (voltou ao automático)'],
] as const)('lançamento manual, %s', (acao, antes, depois, resumo) =>
  expect(
    montarRegistroDeAuditoria({ acao, colecao: 'frequencia_ajustes', docId: 'p1_2024-03-10', antes, depois }, MARTA)
      ?.resumo,
  ).toBe(resumo),
)

// For an event, place and date win over its name, which is used only when both are missing.
// Elsewhere a blank name is skipped, a long one is cut at 60 characters, and the id is the last
// resort, also for null data.
test.each([
  ['eventos', { localNome: 'Casa Azul', data: '2024-03-10' }, 'Casa Azul · 10/03/2024'],
  ['eventos', { data: '2024-03-10', nome: 'Baile' }, '10/03/2024'],
  ['eventos', { nome: 'Baile' }, 'Baile'],
  ['despesas', { nome: '  ', fornecedorNome: 'x'.repeat(80) }, 'x'.repeat(60)],
  ['despesas', { valorCentavos: 1 }, 'id-1'],
  ['despesas', null, 'id-1'],
])('em %s, %j se chama %s', (colecao, dados, alvo) => expect(alvoDoRegistro(colecao, dados, 'id-1')).toBe(alvo))

test('uma ação contada por quem a fez precisa de frase, de registro e de autor', () => {
  const acao = { colecao: 'turnos', docId: 'publicacao_1', resumo: `  ${'r'.repeat(400)}` }
  expect(registroManualDeAuditoria(acao, MARTA, { modoSuporte: true })).toMatchObject({
    acao: 'alteracao',
    alvo: 'publicacao_1',
    resumo: expect.stringMatching(/^.{300}$/),
    mudancas: [],
    modoSuporte: true,
  })
  // One requirement fails at a time: a blank sentence, no document id, and a collection that is
  // kept out of the trail.
  for (const falta of [{ resumo: ' ' }, { docId: '' }, { colecao: 'equipe_pings' }])
    expect(registroManualDeAuditoria({ ...acao, ...falta }, MARTA)).toBeNull()
  expect(registroManualDeAuditoria(acao, null)).toBeNull()
})

test('a equipe de um evento se conta pessoa por pessoa', () => {
  const ana = { prestadorId: 'a', nome: 'Ana', funcao: 'Apoio', confirmacao: 'convidado' }
  const bia = { prestadorId: 'b', nome: 'Bia', confirmacao: 'pendente' }
  const caio = { prestadorId: 'c', nome: 'Caio', confirmacao: 'confirmado' }
  // Ana changes both state and function, which gives two entries; newcomers follow the order of
  // the new list, and Bia, who left, comes last.
  expect(
    diferencasDaEquipe('escalados', [ana, bia], [{ ...ana, confirmacao: 'confirmado', funcao: 'Líder' }, caio], []),
  ).toEqual([
    { campo: 'Equipe · Ana (Líder)', antes: 'convidado', depois: 'confirmado' },
    { campo: 'Equipe · Ana', antes: 'função Apoio', depois: 'função Líder' },
    { campo: 'Equipe · Caio', antes: '—', depois: 'entrou (confirmado)' },
    { campo: 'Equipe · Bia', antes: 'na equipe (ainda sem convite)', depois: 'saiu da equipe' },
  ])
  // Caio leaves the queue but is in the team passed as the last argument, so he reads as accepted,
  // not as gone.
  expect(diferencasDaEquipe('disponiveis', [bia, caio], [{ ...bia, descartado: true }, ana], [caio])).toEqual([
    { campo: 'Disponível · Bia', antes: 'disse que pode', depois: 'descartado (não vai desta vez)' },
    { campo: 'Disponível · Ana (Apoio)', antes: '—', depois: 'disse que pode' },
    { campo: 'Disponível · Caio', antes: 'disse que pode', depois: 'aceito — entrou na equipe' },
  ])
})

test('a alteração de um campo só é contada com o nome e o dono do registro', () => {
  // The patch brings neither name nor owner, so both must be taken from the stored record.
  const ficha = montarRegistroDeAuditoria(
    { acao: 'alteracao', colecao: 'funcionarios', docId: 'f1', antes: GUARDADO, depois: { anexos: [{ a: 1 }] } },
    MARTA,
  )
  expect(ficha).toMatchObject({ alvo: 'Ana Souza', mudancas: [{ depois: '1 item' }] })
  const antes = { funcionarioId: 'f1', funcionarioNome: 'Ana Souza', horaEntrada: '07:00' }
  const escala = montarRegistroDeAuditoria(
    { acao: 'alteracao', colecao: 'escalas', docId: 'e1', antes, depois: { horaEntrada: '08:00' } },
    MARTA,
  )
  expect(escala).toMatchObject({ alvo: 'Ana Souza', funcionarioId: 'f1' })
})
