import { inteiroPositivo } from '@/data/texto/numeros'
import { creditoDaFatura } from '../fatura/dinheiroDaFatura'
import { paraCentavos } from '../fatura/leitura'
import type { Fatura } from '../tipos'
import { precisaDeAprovacao } from './alcadaDoFaturamento'
import type { AlcadaDoFaturamento } from './tipos'

/** A alçada julga tudo o que a fatura já perdeu, em notas e em correções do valor: em fatias, qualquer soma passaria. */
export function abatimentoPedeAprovacao(
  fatura: Fatura,
  maisCentavos: number,
  alcada: Partial<AlcadaDoFaturamento> | null | undefined,
): boolean {
  const corrigido = inteiroPositivo(paraCentavos(fatura.valorEmitidoCentavos) - paraCentavos(fatura.valorCentavos))
  const valorCentavos = creditoDaFatura(fatura) + corrigido + maisCentavos
  return precisaDeAprovacao('nota-de-credito', { valorCentavos }, alcada).precisa
}
