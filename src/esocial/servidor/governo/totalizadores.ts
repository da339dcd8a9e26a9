/*
 * Reads the totals the government returns for an event and shapes them into records to store.
 * lerTotalizador picks a reader by the code of the block and yields one total or none;
 * registroDoTotalizador then ties that total to the event that brought it and settles the id,
 * which decides whether a later total replaces an earlier one.
 */
import { type NoDoXml, somaDosNos, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import type { EventoEsocial, TotalizadorDoEsocial } from '../../tipos'

export type TotalLido = Pick<TotalizadorDoEsocial, 'codigo' | 'competencia' | 'valores'>

const soma = (no: NoDoXml, ...nomes: string[]) => nomes.reduce((total, nome) => total + somaDosNos([no], nome), 0)

const dosTipos = (no: NoDoXml, ...tipos: string[]) =>
  somaDosNos(
    todosOsNos(no, 'infoBaseCS').filter(base => tipos.includes(textoDoNo(base, 'tpValor'))),
    'valor',
  )

/**
 * A code may come in more than one node, so amounts add up: "1082-01" with 100 and again with 50
 * becomes cr_108201: 150.
 */
function porCodigoDeReceita(receitas: NoDoXml[]): Record<string, number> {
  const valores: Record<string, number> = {}
  for (const receita of receitas) {
    const chave = `cr_${textoDoNo(receita, 'tpCR').replace(/\D/g, '')}`
    valores[chave] = (valores[chave] ?? 0) + soma(receita, 'vrCR')
  }
  return valores
}

const VALORES: Readonly<Record<string, (no: NoDoXml) => Record<string, number>>> = {
  'S-5001': no => ({
    // A base do segurado: a normal, as de aposentadoria especial e a que é só dele.
    baseCp: dosTipos(no, '11', '12', '13', '14', '19'),
    inssCalculado: soma(no, 'vrCpSeg'),
    inssDescontado: soma(no, 'vrDescSeg'),
    salarioFamilia: dosTipos(no, '31'),
    salarioMaternidade: dosTipos(no, '32'),
  }),
  'S-5002': no => ({
    irrf: todosOsNos(no, 'totApurMen').reduce((total, mes) => total + soma(mes, 'vlrCRMen', 'vlrCR13Men'), 0),
  }),
  'S-5003': no => ({ baseFgts: soma(no, 'remFGTS', 'remFGTSE'), fgts: soma(no, 'dpsFGTS', 'dpsFGTSE') }),
  'S-5011': no => ({
    totalCr: somaDosNos(todosOsNos(no, 'infoCRContrib'), 'vrCR'),
    salarioFamilia: soma(no, 'vrSalFam'),
    salarioMaternidade: soma(no, 'vrSalMat'),
    ...porCodigoDeReceita(todosOsNos(no, 'infoCRContrib')),
  }),
  'S-5012': no => ({ irrf: soma(no, 'vrCRMen') }),
  'S-5013': no => ({ baseFgts: soma(no, 'baseFGTS', 'baseFGTSE'), fgts: soma(no, 'vrFGTS', 'vrFGTSE') }),
}

/** Um `tot` da resposta; vazio se não é dos que conhecemos. */
export function lerTotalizador(tot: NoDoXml): TotalLido[] {
  // A tipo of "S5001" becomes "S-5001". Without the attribute the code is "S-undefined", which has
  // no reader and ends in the empty list.
  const codigo = `S-${tot.getAttribute('tipo')?.replace(/\D/g, '')}`
  const lidos = VALORES[codigo]?.(tot)
  if (!lidos) return []
  // A sum that is NaN, fractional or too large loses its key, so an absent key does not mean zero.
  const valores = Object.fromEntries(Object.entries(lidos).filter(([, valor]) => Number.isSafeInteger(valor)))
  return [{ codigo, competencia: textoDoNo(tot, 'perApur'), valores }]
}

/** O da empresa é um só por período: o do novo fechamento toma o lugar do anterior. */
export function registroDoTotalizador(
  total: TotalLido,
  { id: eventoId, codigo, empresaId = '', ambiente = 'falso', referencia }: EventoEsocial<object>,
  recebidoEm: string,
): TotalizadorDoEsocial {
  // An S-5011 brought by the S-1299 of norte, in 'falso' for 2025-01, gets the id
  // S-5011_norte_falso_202501, and so does the one from a second closing. Totals of other events
  // hang on the event's own id.
  const deQuem = codigo === 'S-1299' ? `${empresaId}_${ambiente}_${total.competencia.replace(/\D/g, '')}` : eventoId
  const { funcionarioId, cpf } = referencia ?? {}
  return {
    id: `${total.codigo}_${deQuem}`,
    ...total,
    empresaId,
    ambiente,
    eventoId,
    recebidoEm,
    ...(funcionarioId && { funcionarioId }),
    ...(cpf && { cpf }),
  }
}
