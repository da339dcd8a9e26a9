/*
 * Takes raw answers through to the printed HTML of a period report: first which photos the report
 * asks for, then what the page shows once some of them are loaded. The three checklists share one
 * place, and two of them failed.
 */
import { expect, test } from 'vitest'
import { indicadoresDasAcoes } from '../acoes'
import { lerExecucao } from '../checklistMotor'
import { fotosDoPeriodo, papelDoPeriodo } from './relatorioDoPeriodo'

const feita = (id: string, ok: boolean, fotos: string[]) =>
  lerExecucao({
    id,
    checklistNome: 'Abertura',
    postoNome: 'Guarita & Pátio',
    data: '2026-09-14',
    respostas: [{ nome: 'Portão', ok, fotos }],
  })

test('o período mostra a primeira foto de cada falha que já chegou', () => {
  const execucoes = [feita('a', false, ['f1', 'f2']), feita('b', false, ['f3']), feita('c', true, ['f4'])]
  expect(fotosDoPeriodo(execucoes)).toEqual(['f1', 'f3'])
  const papel = papelDoPeriodo({
    periodo: { de: '2026-09-01', ate: '2026-09-30' },
    execucoes,
    correcoes: indicadoresDasAcoes([], '2026-09-30'),
    fotos: { f1: 'data:image/png;base64,AA==', f3: null },
    marca: { empresa: 'Atalaia' },
  })
  expect(papel).toContain('01/09/2026 a 30/09/2026')
  expect(papel).toContain(
    '<td>Guarita &amp; Pátio</td><td class="dir">3</td><td class="dir">0</td><td class="dir">33%</td>',
  )
  // The image for f3 is null, so that failure stays in the counts but gets no figure.
  expect(papel.match(/<figure>/g)).toHaveLength(1)
})
