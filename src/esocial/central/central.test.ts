/*
 * Checks the rules behind the Central's screens without a browser or a server: open actions,
 * grouped messages, search and export, correction addresses, certificate status, the audit trail
 * and the view of the month. Most cases start from one small accepted event and override what
 * matters. Dates and the current moment are passed in wherever the function accepts them, so
 * results do not depend on the day of the run.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { lerTextoDaTrilha } from '../ambiente/lerTextoDaTrilha'
import type { EventoEsocial } from '../tipos'
import { acoesDoEvento } from './acoesDoEvento'
import { leituraDoCertificado } from './certificado'
import { enderecoDaCorrecao } from './enderecoDaCorrecao'
import { filtrarEventos } from './eventos/filtrarEventos'
import { csvDeEventos } from './eventos/planilhas'
import { fraseDaRetentativa } from './frases'
import { agruparAvisos, resumoDoPedeAcao } from './mensagens'
import { montarVistaDoMes } from './mes/montarVistaDoMes'

/**
 * Starts as an accepted S-2200, so a case that passes an empty object is about exactly that.
 */
const evento = (resto: Partial<EventoEsocial>): EventoEsocial => ({
  id: 'e',
  codigo: 'S-2200',
  situacao: 'aceito',
  ...resto,
})

// The last column lists only open actions. A queued event with no attempts therefore gives an
// empty string although "tentarAgora" is offered, blocked and with a reason.
test.each<[Partial<EventoEsocial>, boolean, string]>([
  [{ situacao: 'rascunho' }, true, 'aprovar descartar'],
  [{ situacao: 'rascunho' }, false, ''],
  [{ situacao: 'na_fila' }, true, ''],
  [{ situacao: 'na_fila', tentativas: 1 }, true, 'tentarAgora'],
  [{}, true, 'retificar excluir'],
  [{ codigo: 'S-2299' }, true, 'excluir'],
  [{ codigo: 'S-1010' }, true, ''],
])('as ações abertas de %j, podendo agir: %s', (resto, podeAgir, abertas) =>
  expect(
    acoesDoEvento(evento(resto), podeAgir)
      .flatMap(({ acao, pode }) => (pode ? acao : []))
      .join(' '),
  ).toBe(abertas),
)

test('de quem só pode ir daqui a semanas diz-se o dia, e não que vai no próximo lote', () => {
  // The year 2099 keeps the event ahead of the day of the run. 03:00 UTC is midnight in the
  // business time zone, so the day shown is still the 20th.
  const [acao] = acoesDoEvento(evento({ situacao: 'na_fila', proximaTentativaEm: '2099-01-20T03:00:00.000Z' }), true)
  expect(acao).toMatchObject({ pode: false, porque: expect.stringContaining('a partir de 20/01/2099') })
})

test('recusas com a mesma frase formam um grupo, que leva à ficha de quem foi recusado', () => {
  // The double space and the trailing space are there on purpose: the expected message has them
  // cleaned up, and the code 0197 loses its leading zero.
  const ocorrencias = [{ codigo: '0197', descricao: 'Data  inválida. ' }]
  const { rejeitados, aCaminho } = resumoDoPedeAcao([
    evento({ situacao: 'rejeitado', ultimoErro: 'Caiu.' }),
    evento({ situacao: 'rejeitado', ocorrencias, referencia: { funcionarioId: 'ana' } }),
    evento({ situacao: 'rejeitado', ocorrencias, codigo: 'S-1010' }),
    evento({ situacao: 'na_fila', tentativas: 2 }),
    evento({ situacao: 'na_fila' }),
  ])
  // The first number is aCaminho, followed by the group sizes. Two refusals share a description
  // despite their different event codes, and their group comes before the single one that was
  // listed first.
  expect([aCaminho, ...rejeitados.map(({ quantos }) => quantos)]).toEqual([1, 2, 1])
  expect(rejeitados[0]!.mensagem).toMatch(/ O governo disse: "Data inválida"\. \(código 197 do eSocial\)$/)
  // Only one of the two grouped events names an employee, and the group's link leads to that
  // person's record.
  expect(enderecoDaCorrecao(rejeitados[0]!.ondeCorrigir!)).toBe(
    '/app/funcionarios?ficha=ana&aba=contrato#ficha-admissao',
  )
})

test('o aviso repetido num evento conta uma vez', () => {
  const aviso = { codigo: '9', descricao: 'Confira.' }
  // The same notice twice in one event adds one to quantos, and the event without notices is left
  // out of the count.
  expect(agruparAvisos([evento({ ocorrencias: [aviso, aviso] }), evento({})])).toMatchObject({
    eventos: 1,
    grupos: [{ quantos: 1, mensagem: 'Confira. (código 9 do eSocial)' }],
  })
})

test('a próxima tentativa se diz no relógio do negócio', () => {
  // 01:05 UTC on the 11th is 22:05 on the 10th at UTC-3, the same local day as the moment passed
  // in.
  const falho = evento({ tentativas: 2, proximaTentativaEm: '2026-03-11T01:05:00.000Z' })
  expect(fraseDaRetentativa(falho, '2026-03-10T20:00:00.000Z')).toContain('de novo às 22:05 — 2ª tentativa')
})

test('a busca acha por CPF, Id e nome; a planilha não entrega o CPF nem executa o nome', () => {
  const ana = evento({ rotulo: '=Ana', idEvento: 'ID1234', referencia: { cpf: '12345678909' } })
  // Covers a CPF typed with punctuation, part of an Id in lower case and a name in lower case.
  for (const busca of ['123.456.789-09', 'id12', 'ana'])
    expect(filtrarEventos([evento({ rotulo: 'Rui' }), ana], {}, busca)).toEqual([ana])
  // The apostrophe before the equals sign makes a spreadsheet read the name as text rather than a
  // formula. Of the CPF, only the six middle digits remain.
  expect(csvDeEventos([ana], () => 'Norte')).toContain(`"'=Ana";"***.456.789-**"`)
})

// An unacceptable tela falls back to the Central, and a rubrica id with "&" is dropped while the
// tab stays. For a dotted campo, the last part chooses the tab and the whole path forms the
// anchor.
test.each([
  [{ tela: '/Fora' }, '/app/esocial'],
  [{ tela: 'esocial', campo: 'rubricas', id: 'a&b' }, '/app/esocial?aba=rubricas'],
  [{ tela: 'esocial', campo: 'rubricas', id: '050' }, '/app/esocial?aba=rubricas&rubrica=050'],
  [
    { tela: 'funcionarios', campo: 'esocial.sexo', id: 'a b' },
    '/app/funcionarios?ficha=a%20b&aba=pessoais#ficha-esocial-sexo',
  ],
  [
    { tela: 'funcionarios', campo: 'esocial.dependentes', id: 'a' },
    '/app/funcionarios?ficha=a&aba=pessoais#ficha-esocial-dependentes',
  ],
  [
    { tela: 'funcionarios', campo: 'experienciaDias', id: 'a' },
    '/app/funcionarios?ficha=a&aba=contrato#ficha-experienciaDias',
  ],
])('o endereço de %j', (atalho, endereco) => expect(enderecoDaCorrecao(atalho)).toBe(endereco))

// From 1 March to 31 March there are 30 days, the last value that warns; one day more is already
// fine.
test.each([
  ['2026-03-31', 'atencao'],
  ['2026-04-01', 'bom'],
])('o certificado que vence em %s', (validade, tom) => {
  const dados = { ambiente: 'falso' as const, certificado: { guardado: true, validade } }
  expect(leituraDoCertificado({ dados, erro: null }, '2026-03-01T15:00:00Z').tom).toBe(tom)
})

// Object.values follows the order in which the properties are created, so the order of the fields
// returned by lerTextoDaTrilha is part of what is compared. Only the first colon splits the
// environment text, and "gerar" is not split at all.
test.each([
  ['descartar', 'Ana — não veio [S-2200_a]', ['Ana', 'não veio', 'S-2200_a']],
  ['descartar', 'S-2200_a: não veio', ['S-2200', 'não veio', 'S-2200_a']],
  ['ambiente', 'Produção: virada: hoje', ['Produção', 'virada: hoje', null]],
  ['gerar', 'a: b', ['a: b', null, null]],
])('a trilha de %s: %s', (acao, texto, partes) => expect(Object.values(lerTextoDaTrilha(acao, texto))).toEqual(partes))

test('o mês espera a remuneração de quem se transferiu depois, e não a de quem saiu: essa vai no desligamento', () => {
  const contrato = { vinculo: 'CLT - Prazo Indeterminado', admissao: '2020-01-01', empresaId: 'norte' }
  // Bia now belongs to another company but is in this payroll, so she is expected when the payroll
  // carries the company's id. With a null id, only those currently registered in the company
  // count, which leaves Ana. Caio left on 20 March and is expected in neither.
  const funcionarios: Funcionario[] = [
    { id: 'ana', nome: 'Ana', ...contrato },
    { id: 'bia', nome: 'Bia', ...contrato, empresaId: 'sul' },
    { id: 'caio', nome: 'Caio', ...contrato, status: 'Desligado', desligamentoEm: '2026-03-20' },
  ]
  const semEvento = (empresaId: string | null) =>
    montarVistaDoMes({
      empresa: { id: 'norte', nome: 'Norte', cnpj: '' },
      registro: undefined,
      folha: { empresaId, linhas: funcionarios.map(({ id }) => ({ funcionarioId: id })) },
      ambiente: 'restrita',
      competencia: '2026-03',
      hoje: '2026-04-05',
      doEmpregador: [],
      funcionarios,
    }).cobertura?.semEvento.map(({ nome }) => nome)
  expect([semEvento('norte'), semEvento(null)]).toEqual([['Ana', 'Bia'], ['Ana']])
})

test('de quem passou da matriz à filial no mês em que entrou, a filial não cobra outra admissão', () => {
  // The accepted admission belongs to the head office while the person is already in the branch;
  // finding it there must be enough to leave the branch with no deadline and no event.
  const admissao = evento({ codigo: 'S-2200', empresaId: 'matriz', ambiente: 'restrita', situacao: 'aceito' })
  const { prazos, eventosDoMes } = montarVistaDoMes({
    empresa: { id: 'filial', nome: 'Filial', cnpj: '' },
    registro: undefined,
    folha: null,
    ambiente: 'restrita',
    competencia: '2026-03',
    hoje: '2026-03-25',
    doEmpregador: [{ ...admissao, referencia: { tipo: 'pessoa', funcionarioId: 'ana' } }],
    funcionarios: [
      { id: 'ana', nome: 'Ana', empresaId: 'filial', admissao: '2026-03-10', vinculo: 'CLT - Prazo Indeterminado' },
    ],
  })
  expect([prazos, eventosDoMes]).toEqual([[], []])
})
