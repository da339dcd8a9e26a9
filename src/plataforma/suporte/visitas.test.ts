/*
 * Exercises the support history from log records to output: records are grouped into visits, which
 * are then summarised, filtered and turned into spreadsheet rows and printable HTML. Entry and
 * exit fixtures spread the result of acaoDaEntrada and acaoDaSaida over a base record, so the
 * grouping reads the same action and summary text that those helpers produce.
 */
import { expect, test } from 'vitest'
import { descreverFiltros, filtrarVisitas, SEM_FILTRO } from './filtros'
import { papelDosAcessosDoSuporte } from './papelDosAcessos'
import { linhasDaPlanilhaDoSuporte } from './planilhaDosAcessos'
import { acaoDaEntrada, acaoDaSaida } from './registro'
import { lerMotivoDoResumo } from './textos'
import { agruparVisitasDoSuporte, type RegistroLidoDoSuporte, resumirVisitas } from './visitas'

/**
 * The hour serves as both id and instant, and the overrides come last, so a test can replace any
 * field.
 */
const registro = (hora: string, dados: Partial<RegistroLidoDoSuporte> = {}): RegistroLidoDoSuporte => ({
  id: hora,
  orgId: 'alfa',
  criadoEm: null,
  quando: `2026-11-10T${hora}:00.000Z`,
  quemUid: 'ana',
  quemNome: 'Ana',
  quemEmail: 'ana@example.com',
  acao: 'alteracao',
  colecao: 'funcionarios',
  setor: 'RH',
  docId: 'p1',
  alvo: 'Rui <b>',
  resumo: 'Alterou colaborador',
  mudancas: [],
  ...dados,
})
const entrada = (hora: string, dados = {}) =>
  registro(hora, { ...acaoDaEntrada({ motivo: 'suporte', detalhe: 'ver a escala' }), ...dados })
const saida = (hora: string, dados = {}) => registro(hora, { ...acaoDaSaida(30), ...dados })
const nome = (orgId: string) => orgId.toUpperCase()

// The first case needs the match to run to the last parenthesis, since the detail has its own
// pair. The cut text has no closing parenthesis, so the reason is kept and the detail is null.
test.each([
  ['— motivo: Suporte pedido pelo cliente (ver a (nova) escala).', 'suporte', 'ver a (nova) escala'],
  ['— motivo: Demonstração do sistema.', 'demonstracao', null],
  ['— motivo: Outro motivo (um texto que foi cortado no mei', 'outro', null],
  ['A equipe entrou no ambiente (motivo não informado).', null, null],
  [undefined, null, null],
])('o motivo de "%s"', (resumo, id, detalhe) => expect(lerMotivoDoResumo(resumo)).toMatchObject({ id, detalhe }))

test('entradas, saídas e gravações viram visitas, cada pessoa e cada cliente à parte', () => {
  // The exit at 12:30 comes before its entry at 12:00, so the expected result depends on sorting
  // by time first.
  const visitas = agruparVisitasDoSuporte([
    saida('12:30'),
    entrada('12:00'),
    registro('12:10'),
    // A janela fechada sem sair, e a entrada seguinte da mesma pessoa.
    entrada('11:00'),
    // O que veio antes da primeira entrada do período.
    registro('09:00'),
    saida('09:05'),
    entrada('12:05', { orgId: 'beta' }),
    entrada('12:06', { quemUid: '' }),
  ])
  // The 30 minutes are the distance from 12:00 to 12:30. The 09:00 change and the 09:05 exit form
  // one visit without entry, and the 12:06 record disappears because it has no quemUid.
  expect(
    visitas.map(v => [v.orgId, v.entrada?.slice(11, 16) ?? null, v.situacao, v.minutos, v.alteracoes.length]),
  ).toEqual([
    ['beta', '12:05', 'sem-saida', null, 0],
    ['alfa', '12:00', 'encerrada', 30, 1],
    ['alfa', '11:00', 'sem-saida', null, 0],
    ['alfa', null, 'sem-entrada', null, 1],
  ])
  // The two without exit are beta at 12:05 and alfa at 11:00.
  expect(resumirVisitas(visitas)).toEqual({
    visitas: 4,
    pessoas: 1,
    clientes: 2,
    minutosTotais: 30,
    comAlteracao: 2,
    alteracoes: 2,
    semSaida: 2,
  })
  // Both alfa visits that began with an entry carry a reason, so only the one opened by the 09:00
  // change passes.
  const filtro = { ...SEM_FILTRO, orgId: 'alfa', quemUid: 'ana', motivo: 'sem', gravou: 'com', busca: 'rui' }
  expect(filtrarVisitas(visitas, filtro, nome).map(v => v.situacao)).toEqual(['sem-entrada'])
  expect(descreverFiltros(filtro, 'novembro', visitas, nome)).toEqual([
    'Cliente: ALFA',
    'Período: novembro',
    'Pessoa: Ana',
    'Motivo: não informado',
    'Só visitas com gravação',
    'Busca: "rui"',
  ])
})

test('a planilha traz todos os campos mudados, e o papel os doze primeiros, sem HTML dos registros', () => {
  const mudancas = Array.from({ length: 15 }, (_, i) => ({ campo: `Campo ${i}`, antes: '', depois: '<i>' }))
  const visitas = agruparVisitasDoSuporte([entrada('12:00'), registro('12:10', { mudancas }), entrada('13:00')])
  const linhas = linhasDaPlanilhaDoSuporte(visitas, nome, quando => quando.slice(11, 16))
  expect(linhas.map(l => [l.Visita, l.Evento]).slice(0, 4)).toEqual([
    [2, 'Entrada'],
    [2, 'Saída não registrada'],
    [1, 'Entrada'],
    [1, 'Alterou'],
  ])
  // The 13:00 visit gives two rows; the 12:00 visit gives its entry, one row for each of the 15
  // changed fields, and its missing exit: 19 in total.
  expect(linhas).toHaveLength(2 + 1 + 15 + 1)

  const pedido = {
    operadora: { nome: 'Operadora', cnpj: '' },
    filtros: [],
    nomeDoCliente: nome,
    dataHora: (quando: string) => quando,
    identificacao: 'Alfa',
    periodoEmTexto: 'novembro',
    emitidoEm: '2026-11-30',
    emitidoPor: 'Ana',
  }
  const papel = papelDosAcessosDoSuporte({ ...pedido, visitas })
  // 15 changed fields less the 12 printed leaves 3.
  expect(papel).toContain('e mais 3 campo(s)')
  expect(papel).toContain('Rui &lt;b&gt;')
  expect(papel).not.toContain('<i>')
  expect(papelDosAcessosDoSuporte({ ...pedido, visitas: [] })).toContain(
    'Nenhum acesso da equipe da Tarvo Control neste recorte.',
  )
})
