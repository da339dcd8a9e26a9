/*
 * Checks the pure rules behind the home screen: the summary a client receives, and when the notice
 * of corrections appears and under which key its dismissal is kept. No page or database is
 * involved.
 */
import { expect, test } from 'vitest'
import { chaveDoAvisoDeCorrecoes, deveMostrarAvisoDeCorrecoes } from './correcoes'
import { resumoDoCliente } from './resumoDoCliente'

const postos = [
  { id: 'portaria', nome: 'Portaria', clienteId: 'shopping' },
  { id: 'doca', nome: '', clienteId: 'shopping' },
  { id: 'guarita', nome: 'Guarita', clienteId: 'porto' },
]
/**
 * The score key is left out altogether when none is given, as in a record that was never scored.
 */
const auditoria = (id: string, postoId: string, data: string, nota?: number) => ({
  id,
  postoId,
  data,
  clienteId: 'shopping',
  ...(nota !== undefined && { nota }),
})

test('o cliente só vê o que é dos postos dele, e a auditoria mais nova primeiro', () => {
  const resumo = resumoDoCliente({
    clienteId: 'shopping',
    postos,
    faturas: [{ status: 'Emitida' }, { status: 'Prevista' }, { status: 'Emitida' }],
    chamados: [
      { postoId: 'portaria', status: 'Aberto' },
      { postoId: 'doca', status: 'Concluído' },
      { postoId: 'guarita', status: 'Aberto' },
    ],
    auditorias: [
      auditoria('a', 'portaria', '2026-03-01', 95),
      auditoria('b', 'doca', '2026-03-09T12:00:00Z', 64),
      auditoria('c', 'guarita', '2026-03-10', 0),
    ],
  })
  // The guarita belongs to another client, so its open call and its audit, though the newest, are
  // left out. Quality is (64 + 95) / 2 = 79.5, rounded to 80, and the nameless doca appears as
  // "Unidade".
  expect(resumo).toEqual({
    faturasEmAberto: 2,
    chamadosPendentes: 1,
    qualidade: 80,
    auditorias: [
      { id: 'b', posto: 'Unidade', nota: 64 },
      { id: 'a', posto: 'Portaria', nota: 95 },
    ],
  })
})

test('a auditoria sem nota puxa a média para baixo, e sem nenhuma não há média', () => {
  const dados = { clienteId: 'shopping', postos, faturas: [], chamados: [] }
  // The missing score counts as zero: (90 + 0) / 2 = 45.
  const duas = [auditoria('a', 'portaria', '2026-03-01', 90), auditoria('b', 'doca', '2026-03-02')]
  expect(resumoDoCliente({ ...dados, auditorias: duas }).qualidade).toBe(45)
  expect(resumoDoCliente({ ...dados, auditorias: [] }).qualidade).toBeNull()
})

// The last day still shows the notice and the next one does not. "ontem" would sort after any date
// as text, so the format check is what keeps it from hiding the notice.
test.each([
  ['Admin', '2027-12-31', false, true],
  ['Admin', '2028-01-01', false, false],
  ['Admin', 'ontem', false, true],
  ['Admin', '2027-01-01', true, false],
  ['RH', '2027-01-01', false, false],
])('as correções, para %s em %s, já vistas: %s, aparecem: %s', (role, hoje, jaVisto, aparece) =>
  expect(deveMostrarAvisoDeCorrecoes({ role, hoje, jaVisto })).toBe(aparece),
)

test('cada pessoa dá o seu "Entendi" em cada ambiente', () =>
  expect([chaveDoAvisoDeCorrecoes('alfa', 'ana'), chaveDoAvisoDeCorrecoes(null, undefined)]).toEqual([
    'tarvo:aviso-correcoes-etapa0:v1:alfa:ana',
    'tarvo:aviso-correcoes-etapa0:v1:-:-',
  ]))
