/*
 * Checks the personnel papers: the disciplinary notice, the transport voucher option form and the
 * vacation notice. Papers come back as HTML, and lido reduces them to the visible text that the
 * assertions look for. The steps that gather their data, quemEraNoDia and termoDaFicha, are
 * checked on the objects they return, before any paper is built.
 */
import { expect, test } from 'vitest'
import type { PerfilBeneficio, PoliticaBeneficio } from '@/beneficios/tipos'
import { papelTermoOpcaoVt } from '@/beneficios/transporte/ficha/papelTermoOpcaoVt'
import { termoDaFicha } from '@/beneficios/transporte/ficha/termoDaFicha'
import { fonteDaBase } from '@/data/base/fonte'
import { papelAvisoDeFerias } from '@/documentos/papelAvisoDeFerias'
import type { Lotacao } from '@/escalas/tipos'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import { errosDaMedida, ultimoDiaDaSuspensao } from '../disciplina/JanelaMedidaDisciplinar'
import { gerarMedidaDisciplinar, papelMedidaDisciplinar } from '../disciplina/papelMedidaDisciplinar'
import { quemEraNoDia } from '../disciplina/quemEraNoDia'
import { PARAMETROS_DO_DP_PADRAO } from '../parametros/padrao'
import type { Funcionario } from '../tipos'
import type { FichaAberta } from './tipos'

const IDENTIDADE = { nomeExibicao: 'Grupo Alfa', corPrimaria: '#0f766e', logoDataUrl: '' }
/** O que se lê no papel, com um espaço entre as partes. */
const lido = (html: string) =>
  html
    .replace(/<(style|script|title)[\s\S]*?<\/\1>/g, '')
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')

/**
 * The angle brackets in the name test escaping: left raw, lido would strip the surname as if it
 * were a tag. Each test replaces tipo or relato as it needs.
 */
const MEDIDA = {
  tipo: 'suspensao-5',
  funcionario: { nome: 'Bia <Souza>', matricula: '77' },
  em: '2026-03-01T22:10',
  relato: 'Saiu antes da rendição.',
  layout: IDENTIDADE,
}

// The first day counts, so five days from 02/03 end on 06/03, and a one-day suspension ends where
// it starts and prints a single date.
test.each([
  ['suspensao-5', '2026-03-02', '2026-03-06', 'Período da suspensão: 02/03/2026 a 06/03/2026 (5 dias)'],
  ['suspensao-1', '2026-03-02', '2026-03-02', 'Período da suspensão: 02/03/2026 (1 dia)'],
])('%s diz o período e os dias', (tipo, suspensaoDe, suspensaoAte, esperado) => {
  expect(ultimoDiaDaSuspensao({ tipo, suspensaoDe, dia: '', hora: '', relato: '' })).toBe(suspensaoAte)
  const papel = lido(papelMedidaDisciplinar({ ...MEDIDA, tipo, suspensaoDe, suspensaoAte }))
  expect(papel).toContain(esperado)
  expect(papel).toContain('Comunicado de suspensão disciplinar')
  expect(papel).toContain('Bia &lt;Souza&gt; — matrícula 77')
  expect(papel).toContain('Data: 01/03/2026 às 22:10')
})

// A refusal returns the message to show and also closes the window it was handed, so no blank
// window is left open. An unknown type gets the same answer as a verbal warning, and a relato of
// only spaces and line breaks counts as none.
test('sem papel para assinar, ou sem relato, não se gera nada, e a janela aberta se fecha', () => {
  const fechadas: string[] = []
  const janela = (nome: string) => ({ close: () => fechadas.push(nome) }) as unknown as Window
  expect(gerarMedidaDisciplinar({ ...MEDIDA, tipo: 'inventada', janela: janela('verbal') })).toBe(
    'Advertência verbal é registro interno — não gera documento para assinatura.',
  )
  expect(gerarMedidaDisciplinar({ ...MEDIDA, relato: ' \n ', janela: janela('relato') })).toMatch(/^Escreva o relato/)
  expect(fechadas).toEqual(['verbal', 'relato'])
  // Fields without a problem come back as false, and one with a problem carries its message.
  expect(errosDaMedida({ tipo: 'suspensao-1', dia: '2026-03-01', hora: '', relato: 'x', suspensaoDe: '' })).toEqual({
    dia: false,
    relato: false,
    suspensaoDe: 'Informe o primeiro dia da suspensão.',
  })
  // Whole dates are compared: 2026-01-04 comes before the fact of 2026-12-27, as when the year was
  // not moved forward.
  const deOutroAno = { tipo: 'suspensao-3', dia: '2026-12-27', hora: '', relato: 'x', suspensaoDe: '2026-01-04' }
  expect(errosDaMedida(deOutroAno).suspensaoDe).toMatch(/^A suspensão não começa antes do fato/)
})

// The two days sit on either side of a change made on 2026-11-10, when post, role and company all
// change together.
test.each([
  ['2026-11-09', 'Norte', 'Porteira', 'Alfa'],
  ['2026-11-10', 'Sul', 'Líder', 'Beta'],
])('do fato de %s, a medida diz o posto, o cargo e a empresa desse dia', (dia, posto, cargo, empresa) => {
  const lotacao = (id: string, postoId: string, campos: object) =>
    ({ id, funcionarioId: 'bia', postoId, tipoJornada: '5x2', ...campos }) as Lotacao
  // The old assignment is closed on the very day the new one starts, and that day already belongs
  // to the new one, Sul.
  const ficha = {
    lotacoes: [
      lotacao('a', 'n', {
        status: 'Encerrado',
        noPostoDesde: '2026-01-01',
        alteracaoDaEscala: { encerradaEm: '2026-11-10' },
      }),
      lotacao('b', 's', { status: 'Ativo', noPostoDesde: '2026-11-10' }),
    ],
    postos: [
      { id: 'n', nome: 'Norte' },
      { id: 's', nome: 'Sul' },
    ],
    empresas: [
      { id: 'e1', nome: 'Alfa' },
      { id: 'e2', nome: 'Beta' },
    ],
  } as unknown as FichaAberta
  // The company's last day decides, not its last month: by ate alone, 2026-10, the 9th of November
  // would already be Beta, yet Alfa is expected. The earlier role comes from antes of the change
  // that starts on the 10th.
  const bia = {
    id: 'bia',
    nome: 'Bia',
    cargo: 'Líder',
    empresaId: 'e2',
    empresasAnteriores: [{ empresaId: 'e1', ate: '2026-10', ultimoDia: '2026-11-09' }],
    vigenciasContratuais: [{ aPartirDe: '2026-11-10', muda: { cargo: 'Líder' }, antes: { cargo: 'Porteira' }, em: '' }],
  } as unknown as Funcionario
  expect(quemEraNoDia(ficha, bia, dia)).toMatchObject({
    funcionario: { nome: 'Bia', cargo },
    posto: { nome: posto },
    empresa: { nome: empresa },
  })
})

/**
 * With no tarifaId and an empty tabela, the price is the one written here: 470 cents times 2 trips
 * gives the R$ 9,40 a day expected below.
 */
const TRECHO = {
  id: '1',
  modo: 'onibus',
  descricao: 'Linha 100',
  tarifaId: null,
  tarifaCentavos: 470,
  viagensDia: 2,
} as const
/**
 * At 15:00 UTC it is the same date in Brazil, so the form reads 01/03/2026.
 */
const TERMO = {
  layout: IDENTIDADE,
  colaborador: { nome: 'Bia' },
  trechos: [TRECHO],
  tabela: [],
  integracoes: [],
  emitidoEm: new Date('2026-03-01T15:00:00Z'),
}

// Without expected days the form prints a dash, and without an agreed rate it falls back to the 6%
// ceiling. The fare integration text appears only when there is some.
test('o termo de opção diz o custo, o desconto da lei e os meios declarados', () => {
  const papel = lido(papelTermoOpcaoVt(TERMO))
  expect(papel).toContain(
    'Custo por dia R$ 9,40 Dias previstos no mês — Desconto do colaborador até 6% do salário-base',
  )
  expect(papel).toContain('Ônibus Linha 100 R$ 4,70 2×')
  expect(papel).not.toContain('integração tarifária')
  expect(papel).toContain('Emitido em 01/03/2026')
  expect(lido(papelTermoOpcaoVt({ ...TERMO, trechos: [] }))).toContain('Nenhum meio de transporte declarado.')
})

test('o termo diz os dias e o desconto da compra do mês, e não os do perfil de quem trabalha dia sim, dia não', () => {
  // An empty municipios and a null vigenteAte do not keep this agreement from applying to a post
  // in Rio de Janeiro; its 4% replaces the 6% ceiling.
  const convencao: PoliticaBeneficio = {
    id: 'cct',
    nome: 'CCT',
    categoria: 'vigilancia',
    uf: 'RJ',
    municipios: [],
    vigenteDe: '2020-01-01',
    vigenteAte: null,
    situacao: 'ativa',
    alimentacao: [],
    vt: { descontoPct: 4, clausula: 'cl. 1' },
  }
  // The 26 days are the figure that must not reach the form, since a 12x36 shift works every other
  // day.
  const perfil = { id: 'p', nome: 'Padrão', diasMes: 26 } as PerfilBeneficio
  const lotacao = {
    postoId: 'p1',
    tipoJornada: '12x36',
    diaBase: '2026-01-01',
    horaEntrada: '07:00',
    horaSaida: '19:00',
  }
  const ficha = {
    parametros: { ...PARAMETROS_DO_DP_PADRAO, politicasBeneficio: [convencao], perfis: [perfil] },
    postos: [{ id: 'p1', nome: 'Portaria', municipio: 'Rio de Janeiro', uf: 'RJ' }],
    empresas: [],
    lotacaoGuardada: lotacao,
  } as unknown as FichaAberta
  const bia = { id: 'bia', nome: 'Bia', cargo: 'Vigilante', perfilBeneficioId: 'p' } as Funcionario
  const termo = termoDaFicha(ficha, bia, IDENTIDADE as IdentidadeVisual, fonteDaBase(), null)
  expect(termo).toMatchObject({ descontoPct: 4, localTrabalho: 'Portaria' })
  // No month is fixed by the test, so it accepts what alternate days can give: 14 in a month of 28
  // days, 15 or 16 in one of 31.
  expect([14, 15, 16]).toContain(termo.diasPrevistos)
})

// The return is the day after the last vacation day, even when that is a Sunday, as both of these
// are. The second row also crosses the end of a 28-day February.
test.each([
  ['2026-01-05', '2026-01-24', '25/01/2026'],
  ['2026-02-09', '2026-02-28', '01/03/2026'],
])('férias de %s a %s voltam em %s', (inicio, fim, volta) => {
  const papel = papelAvisoDeFerias(
    { func: { nome: 'Bia' }, inicio, fim, diasGozados: 20, diasAbono: 0 },
    { empresa: 'Alfa' },
  )
  expect(lido(papel)).toContain(`Retorno ao trabalho ${volta}`)
  // With diasAbono at 0 the notice must not mention abono at all.
  expect(lido(papel)).not.toContain('abono')
})
