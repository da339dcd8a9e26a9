/*
 * Checks which sites of an older contract are offered to a new one starting on 2027-01-01, seen
 * from 2026-12-10. Each row overrides the old contract and the site, gives the expected notices
 * and may add a termination.
 */
import { expect, test } from 'vitest'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../tipos'
import type { EncerramentoDeContrato } from './contratoSituacao'
import { avisosDosPostosPorTrazer } from './postosQueContinuam'

const SITIO: Posto = { id: 'sitio', nome: 'Sítio', clienteId: 'c', contratoId: 'k' }

/**
 * Last active on 2026-12-31, so inactive from 2027-01-01: exactly the day after the contract's
 * end, which is what still lets the site continue.
 */
const FECHOU_COM_ELE = { status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-12-31', valor: 'Ativo' }] }

test.each<[Partial<Contrato>, Partial<Posto>, string[], EncerramentoDeContrato['tipo']?]>([
  [
    { vigenciaFim: '2026-12-31' },
    {},
    ['Sítio é do CT-0039, que acaba em 31/12/2026. Se este contrato o continua, traga-o.'],
  ],
  [{ status: 'Encerrado' }, {}, ['Sítio é do CT-0039, que já se encerrou. Se este contrato o continua, traga-o.']],
  [{ vigenciaFim: '2026-12-31' }, { status: 'Inativo' }, []],
  [
    {},
    FECHOU_COM_ELE,
    ['Sítio é do CT-0039, que acaba em 31/12/2026. Se este contrato o continua, traga-o.'],
    'concluido',
  ],
  // O outro contrato do cliente segue ao lado deste.
  [{ vigenciaFim: '2027-12-31' }, {}, []],
  [{}, {}, []],
])('do contrato %j, o posto %j pode ser para trazer: %j', (era, posto, avisos, tipo) => {
  // With an end in 2027-12, later than the starting month 2027-01, the old contract runs alongside
  // and gives no notice.
  const contratos = [{ id: 'k', numero: 'CT-0039', clienteId: 'c', ...era }]
  const fim = { contratoId: 'k', dataEfeito: '2026-12-31', quando: '2026-12-05T12:00:00Z' }
  const oQueHa = { contratos, encerramentos: tipo ? [{ ...fim, tipo }] : [] }
  // Without an id, no site can be taken as already belonging to this contract.
  const este = { id: undefined, vigenciaInicio: '2027-01-01' }
  expect(avisosDosPostosPorTrazer([{ ...SITIO, ...posto }], este, oQueHa, '2026-12-10')).toEqual(avisos)
})
