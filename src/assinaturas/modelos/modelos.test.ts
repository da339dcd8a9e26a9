/*
 * Checks the rules for signature models without a page: validation messages, library texts,
 * company roles, list filtering, the values that fill a text and text insertion. `termo` starts
 * from a valid text model and the cases override just what they are about, so an expected message
 * can be traced to that one change. The validation tests compare messages through
 * `problemasDoModelo`, in the order the validator gives them.
 */
import { expect, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { CLIENTE_POR_SABER } from '@/escalas/jornada/lotacao'
import { configParaEnvio } from '../ajustes/config'
import type { ModeloDeAssinatura } from '../tipos'
import { BIBLIOTECA, categoriaDoModelo, DA_EMPRESA } from './biblioteca'
import { camposLivres, dataPorExtenso, valoresDaPessoa } from './camposDaFicha'
import { inserirNoTexto } from './inserirNoTexto'
import {
  type DadosDoModelo,
  errosDoModelo,
  filtrarModelos,
  modeloDaBiblioteca,
  modeloEmBranco,
  novoPapelDaEmpresa,
  papelPadrao,
} from './modelo'

/**
 * Drops entries without a message and merges repeated ones, so a case lists a sentence once even
 * if several entries carry it. The order of first appearance is kept, and the table depends on it.
 */
const problemasDoModelo = (modelo: DadosDoModelo) => [
  ...new Set(errosDoModelo(modelo).flatMap(({ texto }) => texto || [])),
]

const CONFIG = configParaEnvio()
const papel = (id: string, rotulo: string, resto = {}) => papelPadrao(CONFIG, { id, rotulo, ...resto })
/**
 * The merge is shallow: a case that passes `texto` replaces title and body together, so it has to
 * give both.
 */
const termo = (mudanca: Partial<DadosDoModelo> = {}): DadosDoModelo => ({
  ...modeloEmBranco('texto', CONFIG, 'Rita'),
  nome: 'Termo',
  texto: { titulo: 'Termo', corpo: 'Recebi o uniforme.' },
  ...mudanca,
})
/**
 * Turns the base model into a three-page PDF with one signature field for role `p1`. Overriding a
 * single property of that field is enough to break one rule: page 4 lies beyond the 3 pages, and
 * `p9` is a role the model does not have.
 */
const deTresPaginas = (campo: Partial<ModeloDeAssinatura['campos'][number]>): Partial<DadosDoModelo> => ({
  tipo: 'pdf',
  texto: null,
  pdf: { caminho: 'orgs/a/assinaturas/modelos/m.pdf', paginas: 3, hash: 'x' },
  campos: [
    {
      id: 'c1',
      papelId: 'p1',
      documentoId: 'modelo',
      pagina: 1,
      tipo: 'assinatura',
      x: 0,
      y: 0,
      w: 0.2,
      h: 0.1,
      rotulo: null,
      obrigatorio: true,
      ...campo,
    },
  ],
})

// Each row is a label, a change to the valid model and the exact messages expected, so an extra
// message fails the case too. The rows also show limits: a term of 0 falls outside 1 to 180, and
// "Testemunha" equals " testemunha " because case and outer spaces do not count. In the last row
// `{{valor_pago}}` and `{{ Nome }}` pass, since inner padding and capitals are accepted, while the
// two accented names are reported.
test.each<[string, Partial<DadosDoModelo>, string[]]>([
  ['pronto', {}, []],
  ['com PDF', deTresPaginas({}), []],
  [
    'de espelho, com prazo zero',
    { modo: 'espelho' as never, prazoDias: 0 },
    [
      'Espelho de ponto não vira modelo — ele sai do Ponto, calculado das batidas.',
      'Escolha se o documento pede assinatura ou ciência.',
      'O prazo vai de 1 a 180 dias.',
    ],
  ],
  [
    'com duas testemunhas iguais',
    { papeis: [papel('p1', 'Testemunha'), papel('p2', ' testemunha ')] },
    ['Dois papéis com o mesmo nome — diferencie ("Testemunha 1", "Testemunha 2").'],
  ],
  [
    'da empresa, sem setor e a assinar',
    { papeis: [papel('p1', 'Diretoria', { origem: 'empresa' })] },
    ['Diretoria: escolha o setor que assina pela empresa.', 'Diretoria: o papel da empresa assina "pela empresa".'],
  ],
  [
    'só de quem recebe a cópia',
    { papeis: [papel('p1', 'Cópia', { papel: 'observador' })] },
    ['Ao menos um papel tem de assinar ou responder (observador só recebe cópia).'],
  ],
  ['com campo na página 4', deTresPaginas({ pagina: 4 }), ['Há campo numa página que o PDF não tem.']],
  [
    'com campo de quem saiu',
    deTresPaginas({ papelId: 'p9' }),
    ['Há campo posicionado para um papel que saiu do modelo.'],
  ],
  [
    'de ciência, mas contrato, e sem texto',
    { modo: 'ciencia', tipoDocumento: 'contrato', texto: { titulo: '', corpo: 'curto' } },
    [
      '"Contrato" só vale para documento de assinatura.',
      'Dê um título ao documento (é o que aparece no topo do papel).',
      'Escreva o texto do documento.',
    ],
  ],
  [
    'com nomes entre chaves que ninguém preencheria',
    { texto: { titulo: 'Termo de {{função}}', corpo: 'Pago {{valor_pago}} e {{ valor líquido }} a {{ Nome }}.' } },
    [
      '{{função}} sairia assim mesmo no papel: entre chaves, só letras sem acento, números e "_".',
      '{{ valor líquido }} sairia assim mesmo no papel: entre chaves, só letras sem acento, números e "_".',
    ],
  ],
])('um modelo %s', (_, mudanca, problemas) => expect(problemasDoModelo(termo(mudanca))).toEqual(problemas))

test('todo texto da biblioteca dá um modelo que se pode salvar; o do banco de horas é assinado também pela empresa', () => {
  for (const pronto of BIBLIOTECA) {
    const modelo = modeloDaBiblioteca(pronto, CONFIG, 'Rita')
    // The id goes in front of the problems so that a failure in the loop tells which library text
    // caused it.
    expect([pronto.id, ...problemasDoModelo(modelo)]).toEqual([pronto.id])
    expect(modelo.pasta).toBe(`Termos/${categoriaDoModelo(modelo)}`)
  }
  const bancoDeHoras = modeloDaBiblioteca(BIBLIOTECA.find(({ id }) => id === 'banco-de-horas')!, CONFIG, 'Rita')
  expect([bancoDeHoras.ordem, bancoDeHoras.papeis.map(({ rotulo }) => rotulo)]).toEqual([
    'sequencial',
    ['Colaborador', 'Empresa'],
  ])
})

test('os papéis da empresa têm nomes e ids diferentes', () => {
  // A new role is numbered from the list it receives: with `p1` present it becomes `p2`, and with
  // `p1` and `p2` it becomes `p3`, with a 2 added to the name already taken. The list passed in
  // must therefore include the roles created so far.
  const um = [papel('p1', 'Colaborador'), novoPapelDaEmpresa([papel('p1', 'Colaborador')])]
  expect([...um, novoPapelDaEmpresa(um)].map(({ id, rotulo }) => `${id} ${rotulo}`)).toEqual([
    'p1 Colaborador',
    'p2 Pela empresa',
    'p3 Pela empresa 2',
  ])
})

test('a lista mostra os mais usados, e os arquivados só a quem os pede', () => {
  const modelo = (nome: string, mudanca: Partial<ModeloDeAssinatura> = {}) => ({
    id: nome,
    ...termo({ nome }),
    ...mudanca,
  })
  // Zelo comes first for its 3 uses despite its initial, and Álcool precedes Banco although a
  // plain comparison of character codes would put the accented letter last.
  const modelos = [
    modelo('Zelo', { usos: 3 }),
    modelo('Álcool'),
    modelo('Banco', { daBiblioteca: 'banco-de-horas', pasta: 'Termos/Jornada' }),
    modelo('Velho', { ativo: false }),
  ]
  const nomes = (filtro = {}) =>
    filtrarModelos(modelos, { busca: '', tipo: '', categoria: '', arquivados: false, ...filtro }).map(
      ({ nome }) => nome,
    )
  // The searches show that accents and case are ignored ("alc" finds Álcool) and that words match
  // in any order, here against the folder `Termos/Jornada`. Asking for archived models swaps the
  // list instead of adding to it.
  expect(nomes()).toEqual(['Zelo', 'Álcool', 'Banco'])
  expect(nomes({ categoria: DA_EMPRESA, busca: 'alc' })).toEqual(['Álcool'])
  expect(nomes({ busca: 'jornada termos' })).toEqual(['Banco'])
  expect(nomes({ arquivados: true })).toEqual(['Velho'])
})

test('da ficha, da empresa e do posto saem os valores; do que não se sabe, nada', () => {
  // The name has untidy spaces on purpose: the outer ones go, the double one inside stays, and
  // this name wins over the "Outra" passed beside the record. The missing `rg` must come out as
  // empty text.
  const ficha = {
    id: 'f',
    nome: ' Ana  Moura ',
    cpf: '52998224725',
    cargo: 'Vigilante',
    admissao: '2024-03-05',
  } as Funcionario
  // The city has a hyphen of its own, so "del-Rei" must survive when the state after " - " is cut
  // off.
  const empresa = {
    id: 'e',
    nome: 'Norte',
    cnpj: '11222333000181',
    endereco: 'Rua A, 1 - Centro, São João del-Rei - MG',
  } as Empresa
  // A client still to be determined has a placeholder name, which must not reach the document:
  // `cliente` comes out empty.
  const lotacao = {
    postoId: 'x',
    postoNome: 'Portaria',
    clienteId: 'c',
    clienteNome: CLIENTE_POR_SABER,
    outras: 0,
  }
  expect(valoresDaPessoa({ nome: 'Outra', ficha, empresa, lotacao }, '2026-03-05')).toMatchObject({
    nome: 'Ana  Moura',
    primeiro_nome: 'Ana',
    cpf: '529.982.247-25',
    rg: '',
    admissao: '05/03/2024',
    posto: 'Portaria',
    cliente: '',
    cnpj: '11.222.333/0001-81',
    cidade: 'São João del-Rei',
    data_extenso: '5 de março de 2026',
  })
  // Without a record the name and CPF come from the recipient, and the other values checked are
  // empty text, not undefined.
  expect(valoresDaPessoa({ nome: 'Rui Paz', cpf: '52998224725' })).toMatchObject({
    nome: 'Rui Paz',
    cpf: '529.982.247-25',
    cargo: '',
    empresa: '',
    cidade: '',
  })
  // A day and month without leading zeros are refused with empty text.
  expect(dataPorExtenso('5/3/2026')).toBe('')
  // `NOME` is a known field whatever its case, so it is not free; `valor` and `Valor` count as
  // one, reported in lower case.
  expect(camposLivres('{{NOME}} {{ valor }} {{Valor}}')).toEqual(['valor'])
})

test('o negrito fica à volta da seleção, e o cursor depois dele', () => {
  // The range excludes its end: 3 to 7 is "dois". The cursor lands at 3 + 2 + 4 + 2 = 11, just
  // past the closing asterisks.
  expect(inserirNoTexto('um dois três', [3, 7], '**', '**')).toEqual({ texto: 'um **dois** três', cursor: 11 })
})
