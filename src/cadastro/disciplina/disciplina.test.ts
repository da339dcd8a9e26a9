/*
 * Exercises a disciplinary measure from input to paper: the rendered text and suspension period,
 * the refusals, the form errors, and the lookup of who the employee was on the day of the fact.
 * The paper tests share one base measure and override what each case varies. The last test feeds a
 * change of post, role and company into quemEraNoDia and checks both sides of the boundary.
 */
import { expect, test } from 'vitest'
import { lidoNoPapel } from '@/data/papel/paraTestes'
import type { Lotacao } from '@/escalas/tipos'
import type { FichaAberta } from '../ficha/tipos'
import type { Funcionario } from '../tipos'
import { errosDaMedida, ultimoDiaDaSuspensao } from './JanelaMedidaDisciplinar'
import { gerarMedidaDisciplinar, papelMedidaDisciplinar } from './papelMedidaDisciplinar'
import { quemEraNoDia } from './quemEraNoDia'

const MEDIDA = {
  tipo: 'suspensao-5',
  funcionario: { nome: 'Bia <Souza>', matricula: '77' },
  em: '2026-03-01T22:10',
  relato: 'Saiu antes da rendição.',
  layout: { nomeExibicao: 'Grupo Alfa', corPrimaria: '#0f766e', logoDataUrl: '' },
}

test.each([
  ['suspensao-5', '2026-03-02', '2026-03-06', 'Período da suspensão: 02/03/2026 a 06/03/2026 (5 dias)'],
  ['suspensao-1', '2026-03-02', '2026-03-02', 'Período da suspensão: 02/03/2026 (1 dia)'],
])('%s diz o período e os dias', (tipo, suspensaoDe, suspensaoAte, esperado) => {
  // The first day counts, so five days from 02/03 end on 06/03 (2 + 5 - 1), and a one-day
  // suspension ends on the day it starts.
  expect(ultimoDiaDaSuspensao({ tipo, suspensaoDe, dia: '', hora: '', relato: '' })).toBe(suspensaoAte)
  const papel = lidoNoPapel(papelMedidaDisciplinar({ ...MEDIDA, tipo, suspensaoDe, suspensaoAte }))
  expect(papel).toContain(esperado)
  expect(papel).toContain('Comunicado de suspensão disciplinar')
  // The name carries angle brackets on purpose: the paper is HTML, so they must come out escaped.
  expect(papel).toContain('Bia &lt;Souza&gt; — matrícula 77')
  expect(papel).toContain('Data: 01/03/2026 às 22:10')
})

test('sem papel para assinar, ou sem relato, não se gera nada, e a janela aberta se fecha', () => {
  const fechadas: string[] = []
  // The refusal path touches nothing of the window but close, so this stub records which windows
  // were closed, in order.
  const janela = (nome: string) => ({ close: () => fechadas.push(nome) }) as unknown as Window
  // An unknown id falls back to the first type in the table, the verbal warning, which has no
  // document.
  expect(gerarMedidaDisciplinar({ ...MEDIDA, tipo: 'inventada', janela: janela('verbal') })).toBe(
    'Advertência verbal é registro interno — não gera documento para assinatura.',
  )
  // Spaces and a line break trim to nothing, so this counts as no account of the fact.
  expect(gerarMedidaDisciplinar({ ...MEDIDA, relato: ' \n ', janela: janela('relato') })).toMatch(/^Escreva o relato/)
  expect(fechadas).toEqual(['verbal', 'relato'])
  expect(errosDaMedida({ tipo: 'suspensao-1', dia: '2026-03-01', hora: '', relato: 'x', suspensaoDe: '' })).toEqual({
    dia: false,
    relato: false,
    suspensaoDe: 'Informe o primeiro dia da suspensão.',
  })
  // A suspension that crosses the new year but keeps the old year would start almost twelve months
  // before the fact.
  const deOutroAno = { tipo: 'suspensao-3', dia: '2026-12-27', hora: '', relato: 'x', suspensaoDe: '2026-01-04' }
  expect(errosDaMedida(deOutroAno).suspensaoDe).toMatch(/^A suspensão não começa antes do fato/)
})

// These are the two days around the change: 09/11 is the last of the old situation and 10/11 the
// first of the new.
test.each([
  ['2026-11-09', 'Norte', 'Porteira', 'Alfa'],
  ['2026-11-10', 'Sul', 'Líder', 'Beta'],
])('do fato de %s, a medida diz o posto, o cargo e a empresa desse dia', (dia, posto, cargo, empresa) => {
  const lotacao = (id: string, postoId: string, campos: object) =>
    ({ id, funcionarioId: 'bia', postoId, tipoJornada: '5x2', ...campos }) as Lotacao
  // Both assignments carry 2026-11-10, one as its end and the other as its start; that day must
  // yield the new post alone.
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
