import { estaAtivaEm, estaDesligada } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { normalizarTexto } from '@/data/texto/basico'

type NoQuadro = Pick<Funcionario, 'id' | 'nome' | 'dataNasc' | 'status' | 'desligamentoEm' | 'contratacaoCancelada'>

/** O quadro não traz documentos: diz quem é a pessoa o nome com o nascimento. */
const quemE = ({ nome, dataNasc }: NoQuadro): string => `${normalizarTexto(nome).trim()} ${dataNasc ?? ''}`

/** As fichas de quem já não trabalha aqui; quem tem outra aberta só mudou de contrato. */
export function fichasDeQuemSaiu(quadro: readonly NoQuadro[]): ReadonlySet<string> {
  const trabalham = new Set(quadro.filter(ficha => estaAtivaEm(ficha)).map(quemE))
  return new Set(quadro.filter(ficha => estaDesligada(ficha) && !trabalham.has(quemE(ficha))).map(({ id }) => id))
}
