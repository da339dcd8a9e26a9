/*
 * Turns the facts of one person's month into an ordered list of marker ids. A single table holds
 * the texts, the tone and the test of the markers; the tests run in table order over the facts,
 * and one closing id then says whether a match had an alert tone. The exported list adds the two
 * closing entries to the same table, so the id type and the filter names come from one source.
 */
import type { Tom } from '@/data/ui/avisos/Selo'

export interface FatosDaPessoa {
  faltaEmAberto: boolean
  divergiu: boolean
  conferirManual: boolean
  temSalario: boolean
  apuravel: boolean
  temPosto: boolean
  diasAcimaDe2h: number
  avisosDoCalculo: number
  diasSemHorario: number
  faltas: number
  /**
   * Measured against 30: 29 gives 'mes-parcial', 30 does not, and neither does NaN, which the
   * finite check rejects.
   */
  avosPagos: number
  horaExtraCentavos: number
  noturnoCentavos: number
}

/**
 * The generic keeps each id as a literal type, on which the exported id union depends. `alerta` is
 * derived from the tone, so changing a tone also changes who counts as having an alert.
 */
const marcador = <Id extends string>(
  id: Id,
  nome: string,
  etiqueta: string,
  tom: Tom,
  tem: (fatos: FatosDaPessoa) => boolean,
) => ({
  id,
  nome,
  etiqueta,
  tom,
  tem,
  alerta: tom === 'grave' || tom === 'atencao',
})

const DOS_FATOS = [
  marcador('sem-salario', 'Sem salário', 'sem salário', 'grave', f => !f.temSalario),
  marcador('divergencia', 'A conta mudou depois de fechada', 'mudou depois', 'grave', f => f.divergiu),
  marcador('falta-em-aberto', 'Falta sem justificativa', 'falta em aberto', 'grave', f => f.faltaEmAberto),
  marcador('conferir-manual', 'Conferir à mão', 'conferir', 'atencao', f => f.conferirManual),
  marcador('sem-apuracao', 'Frequência não apurada', 'sem apuração', 'atencao', f => !f.apuravel),
  // O escritório não tem posto: a falta dele vê-se, mas não pede nada.
  marcador('sem-posto', 'Sem posto', 'sem posto', 'info', f => !f.temPosto),
  marcador('acima-2h', 'Mais de 2h extras num dia', 'acima de 2h', 'atencao', f => f.diasAcimaDe2h > 0),
  marcador('aviso-do-calculo', 'Aviso do cálculo', 'aviso', 'atencao', f => f.avisosDoCalculo > 0),
  marcador('registro-externo', 'Presença por registro externo', 'registro externo', 'info', f => f.diasSemHorario > 0),
  marcador('com-faltas', 'Com faltas', 'faltas', 'neutro', f => f.faltas > 0),
  marcador('mes-parcial', 'Mês parcial', 'mês parcial', 'info', f => Number.isFinite(f.avosPagos) && f.avosPagos < 30),
  marcador('hora-extra', 'Com hora extra', 'hora extra', 'neutro', f => f.horaExtraCentavos > 0),
  marcador('noturno', 'Com adicional noturno', 'noturno', 'neutro', f => f.noturnoCentavos > 0),
]

/** Na ordem das etiquetas e das opções do filtro. Os dois últimos só servem para filtrar: não têm etiqueta. */
export const MARCADORES = [
  ...DOS_FATOS,
  { id: 'com-alerta', nome: 'Com alerta', etiqueta: '', tom: 'neutro' },
  { id: 'sem-alerta', nome: 'Sem alerta', etiqueta: '', tom: 'neutro' },
] as const

export type MarcadorDaPrevia = (typeof MARCADORES)[number]['id']

/**
 * Never empty: exactly one of the two alert ids closes the list. With `faltas: 2` as the sole
 * match the result is ['com-faltas', 'sem-alerta']; with `diasAcimaDe2h: 1` as well it is
 * ['acima-2h', 'com-faltas', 'com-alerta'].
 */
export function marcadoresDaPessoa(fatos: FatosDaPessoa): MarcadorDaPrevia[] {
  const dela = DOS_FATOS.filter(({ tem }) => tem(fatos))
  return [...dela.map(({ id }) => id), dela.some(({ alerta }) => alerta) ? 'com-alerta' : 'sem-alerta']
}
