/*
 * Shows one change on a single line: capitalised label, old value, arrow, new value.
 */
import { comInicialMaiuscula } from '@/data/texto/basico'

export const DeEPara = ({ rotulo, de, para }: Record<'rotulo' | 'de' | 'para', string>) => (
  <span className="block text-sm text-slate-800">
    {comInicialMaiuscula(rotulo)}: <span className="text-slate-500">{de}</span> → {para}
  </span>
)
