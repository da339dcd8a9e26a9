/*
 * Covers the way from the text of a declaration to the sentence about a batch: reading, checking
 * against a record, matching by CPF and telling what stays in the record. The samples `TEXTO`,
 * `LIDA` and `CADASTRO` describe the same person and agree with each other, so each case changes
 * only what it is about. Today is fixed, and the expectations depend on it.
 */
import { expect, test } from 'vitest'
import { casarLoteDeDeclaracoes, fraseDoLote, type LinhaDaFila, resumoDoLote } from './casarLoteDeDeclaracoes'
import { conferirDeclaracao, type DeclaracaoLida, lerDeclaracaoDaPf, oQueFicaNoCadastro } from './declaracaoDaPf'

/**
 * One day after the sample was issued. Thus a validity of 2026-03-09 is already past, and a check
 * made on 2026-03-10 is later than the declaration.
 */
const hoje = '2026-03-10'

/**
 * Mixes the layouts the reader must cope with: two fields on one line, a value beside its label,
 * the CNV date on the line below its label, and a list that runs until the next label.
 */
const TEXTO = [
  'MINISTÉRIO DA JUSTIÇA E SEGURANÇA PÚBLICA',
  'Emitida em 09/03/2026 às 14:02',
  'Declaração de Tipo e Situação de Pessoa',
  'Tipo : Vigilante Situação : Ativo',
  'CPF : 529.982.247-25 Nome : MARIA DAS DORES',
  'UF de Residência : RJ',
  'Possui cadastro biométrico junto à Polícia Federal : SIM',
  'Habilitações :',
  'Extensão em Transporte de Valores',
  'Extensão em Escolta Armada',
  'Data de Validade da CNV :',
  '15/08/2028',
  'Data de Validade da Formação/Reciclagem : 20/11/2026',
].join('\r\n')

const LIDA: DeclaracaoLida = {
  ok: true,
  tipo: 'VIGILANTE',
  situacao: 'ATIVO',
  cpf: '52998224725',
  nome: 'MARIA DAS DORES',
  uf: 'RJ',
  temBiometriaNaPf: true,
  habilitacoes: ['Extensão em Transporte de Valores', 'Extensão em Escolta Armada'],
  cnvValidadeISO: '2028-08-15',
  reciclagemValidadeISO: '2026-11-20',
  emitidaEmISO: '2026-03-09',
}

test('lê a declaração, com dois campos na mesma linha ou o valor na de baixo', () => {
  expect(lerDeclaracaoDaPf(TEXTO)).toEqual(LIDA)
  // The same text with accents split into separate combining marks must read the same.
  expect(lerDeclaracaoDaPf(TEXTO.normalize('NFD'))).toEqual(LIDA)
  // Without the space, the CPF runs straight into the next label, and both fields must still come
  // out.
  expect(lerDeclaracaoDaPf(TEXTO.replace('25 Nome', '25Nome'))).toEqual(LIDA)
  // With its line gone, the CNV date must stay undefined instead of borrowing the 20/11/2026 of
  // the field that follows.
  expect(lerDeclaracaoDaPf(TEXTO.replace('15/08/2028\r\n', ''))).toEqual({ ...LIDA, cnvValidadeISO: undefined })
})

// The first paper carries a well-formed CPF and is refused all the same, for not being this kind
// of declaration. The second is the right paper without its CPF, which no reading can do without.
test.each([
  ['outro papel', 'Cadastro de Empresa\nCPF : 529.982.247-25', 'não é a Declaração'],
  ['sem o CPF', TEXTO.replace('529.982.247-25', ''), 'Não achei o CPF'],
])('recusa %s', (_, texto, motivo) =>
  expect(lerDeclaracaoDaPf(texto)).toEqual({ ok: false, motivo: expect.stringContaining(motivo) }),
)

/**
 * Formatted CPF against the bare digits in `LIDA`: the empty result of the first case below shows
 * that punctuation is no divergence. The empty `conferidoEm` stands for someone never checked.
 */
const CADASTRO = {
  nome: 'Maria',
  cpf: '529.982.247-25',
  cnvValidade: '2028-08-15',
  reciclagemValidade: '2026-11-20',
  conferidoEm: '',
}

// Each row gives a title, changes to the declaration, changes to the record, and the full list
// expected, order included. In the last two, the check of 2026-03-10 is later than the issue of
// 2026-03-09, so the differing CNV date gives only an `aviso` and the record keeps its own, even
// when the date declared, 2026-03-05, is already past.
test.each<[string, Partial<DeclaracaoLida>, Partial<typeof CADASTRO>, string[]]>([
  ['tudo igual', {}, {}, []],
  [
    'de outra pessoa: nada mais importa',
    { situacao: 'INATIVO' },
    { cpf: '111.444.777-35' },
    ['impede cpf: Esta declaração é de outro CPF (MARIA DAS DORES) — não é de Maria.'],
  ],
  ['o cadastro sem CPF aceita', {}, { cpf: '' }, []],
  [
    'inativa e classificada como outra coisa',
    { situacao: 'INATIVO', tipo: 'EMPRESÁRIO' },
    {},
    [
      'impede situacao: A Polícia Federal informa a situação como INATIVO — esta pessoa não pode assumir posto de vigilante.',
      'aviso tipo: A PF classifica como "EMPRESÁRIO", não como vigilante.',
    ],
  ],
  [
    'vencida na PF não se corrige',
    { cnvValidadeISO: '2026-03-09', reciclagemValidadeISO: undefined },
    { cnvValidade: '' },
    [
      'impede cnv: Validade da CNV VENCIDA na Polícia Federal em 09/03/2026.',
      'aviso reciclagem: A declaração não traz a Validade da formação/reciclagem.',
    ],
  ],
  [
    'datas diferentes',
    {},
    { cnvValidade: '2027-01-01', reciclagemValidade: '' },
    [
      'corrigir cnv: Validade da CNV: o cadastro diz 01/01/2027 e a PF diz 15/08/2028.',
      'corrigir reciclagem: Validade da formação/reciclagem: o cadastro está vazio; a PF diz 20/11/2026.',
    ],
  ],
  [
    'a que se tirou antes de renovar, entregue depois',
    { cnvValidadeISO: '2026-08-15' },
    { conferidoEm: '2026-03-10' },
    [
      'aviso cnv: Validade da CNV: a declaração é anterior à última conferência e ainda diz 15/08/2026. O cadastro fica com 15/08/2028.',
    ],
  ],
  [
    'a mesma, quando a validade de que ela fala já passou',
    { cnvValidadeISO: '2026-03-05' },
    { conferidoEm: '2026-03-10' },
    [
      'aviso cnv: Validade da CNV: a declaração é anterior à última conferência e ainda diz 05/03/2026. O cadastro fica com 15/08/2028.',
    ],
  ],
])('confere: %s', (_, declaracao, cadastro, esperado) =>
  expect(
    conferirDeclaracao({ ...LIDA, ...declaracao }, { ...CADASTRO, ...cadastro }, hoje).map(
      d => `${d.gravidade} ${d.campo}: ${d.texto}`,
    ),
  ).toEqual(esperado),
)

test('lote: cada declaração acha a sua pessoa pelo CPF, uma vez só', () => {
  // The emptied CNV date is what makes this ready result count as a correction in the sentence
  // below.
  const maria: LinhaDaFila = { id: 'maria', colecao: 'funcionarios', ...CADASTRO, cnvValidade: '' }
  // Has no CPF and comes first in the queue: it must match none of the files.
  const semCpf: LinhaDaFila = { id: 'x', colecao: 'prestadores', nome: 'Sem CPF' }
  const inativo = { ...LIDA, cpf: '11144477735', situacao: 'INATIVO' }
  const joao: LinhaDaFila = { ...maria, id: 'joao', cpf: inativo.cpf }
  const lidas = [
    { arquivo: '1.pdf', declaracao: LIDA },
    { arquivo: '2.pdf', declaracao: LIDA },
    { arquivo: '3.pdf', declaracao: { ...LIDA, cpf: '12345678909' } },
    { arquivo: '4.pdf', declaracao: inativo },
    { arquivo: '5.pdf', declaracao: { ok: false as const, motivo: 'não consegui ler' } },
  ]
  // A second record with Maria's CPF follows hers; the expected ids show that the first one is
  // chosen and the other never appears.
  const lote = casarLoteDeDeclaracoes(lidas, [semCpf, maria, { ...maria, id: 'outra ficha' }, joao], hoje)
  expect(lote.map(r => [r.estado, 'alvo' in r ? r.alvo.id : ''])).toEqual([
    ['pronto', 'maria'],
    ['repetido', 'maria'],
    ['sem-dono', ''],
    ['impedido', 'joao'],
    ['ilegivel', ''],
  ])
  expect(fraseDoLote(resumoDoLote(lote))).toBe(
    '1 conferência(s) para gravar · 1 vão corrigir data no cadastro · 1 com impedimento (não grava) · 1 de gente fora da fila.',
  )
  // From index 4 only the unreadable file is left, so there is nothing ready and the fixed
  // sentence appears.
  expect(fraseDoLote(resumoDoLote(lote.slice(4)))).toMatch(/^Nenhuma declaração pronta/)
})

test('da carteira vencida na PF que o cadastro ainda dá por válida, diz-se que falta corrigi-la', () => {
  // Expired on 2026-01-31, before the fixed today, so the divergence impedes and the record is not
  // corrected by the check.
  const vencida = { ...LIDA, cnvValidadeISO: '2026-01-31' }
  const aviso = (cnvValidade: string) => {
    const cadastro = { ...CADASTRO, cnvValidade }
    return conferirDeclaracao(vencida, cadastro, hoje).map(divergencia => oQueFicaNoCadastro(divergencia, cadastro))
  }
  // The record says 2028, later than what the declaration gives, so the reminder to correct it by
  // hand appears. When the record already holds 2026-01-31, the divergence remains but there is
  // nothing to add.
  expect(aviso('2028-08-15')).toEqual([' O cadastro ainda diz 15/08/2028: corrija-o na ficha da pessoa.'])
  expect(aviso('2026-01-31')).toEqual([''])
})
