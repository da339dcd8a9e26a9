import { dataDaSaida, estaAtiva } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { ehEmpregado } from '../vinculo'

type Ficha = Partial<Funcionario>

/** O emprego desta ficha já tinha acabado quando começou o da outra. O de quem se desligou sem data conta-se como acabado. */
function acabouAntes(ficha: Ficha, outra: Ficha): boolean {
  const saida = dataDaSaida(ficha)
  return saida && outra.admissao ? saida < outra.admissao : !estaAtiva(ficha)
}

/**
 * Se as duas fichas de uma pessoa são do mesmo emprego. Ninguém tem dois ao mesmo tempo na mesma casa, também de aviso dado: de duas
 * admissões, uma é o dia em que a escreveram outra vez, ou em que mudou de posto.
 */
export const mesmoEmprego = (a: Ficha, b: Ficha): boolean =>
  !a.admissao ||
  !b.admissao ||
  a.admissao === b.admissao ||
  (ehEmpregado(a) && ehEmpregado(b) && !acabouAntes(a, b) && !acabouAntes(b, a))

/** Do mesmo emprego, a admissão que conta é a primeira: pela outra, perdiam-se as férias, o 13º e o aviso dos anos de antes. */
export const comecouAntes = (ficha: Ficha, outra: Ficha): boolean =>
  !!ficha.admissao && !!outra.admissao && ficha.admissao < outra.admissao && mesmoEmprego(ficha, outra)
