import { dataDaSaida, estaAtiva } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { ehEmpregado } from '../vinculo'

type Ficha = Partial<Funcionario>

const continua = (ficha: Ficha): boolean => ehEmpregado(ficha) && estaAtiva(ficha) && !dataDaSaida(ficha)

/**
 * Se as duas fichas de uma pessoa são do mesmo emprego. Ninguém tem dois por acabar na mesma casa: de duas admissões, uma é o dia em
 * que a escreveram outra vez, ou em que mudou de posto.
 */
export const mesmoEmprego = (a: Ficha, b: Ficha): boolean =>
  !a.admissao || !b.admissao || a.admissao === b.admissao || (continua(a) && continua(b))

/** Do mesmo emprego, a admissão que conta é a primeira: pela outra, perdiam-se as férias, o 13º e o aviso dos anos de antes. */
export const comecouAntes = (ficha: Ficha, outra: Ficha): boolean =>
  !!ficha.admissao && !!outra.admissao && ficha.admissao < outra.admissao && mesmoEmprego(ficha, outra)
