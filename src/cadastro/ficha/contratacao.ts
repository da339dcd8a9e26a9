import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { type Dia, ehDiaIso, mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { desdeQuandoVale, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import type { Funcionario } from '../tipos'
import { ehEmpregado, ehFreelancer } from '../vinculo'

type Contratada = Pick<Funcionario, 'vinculo' | 'tipoJornada' | 'admissao'>

/**
 * O dia em que começa o contrato que o formulário dá a quem recebia por diária; nulo, se não é disso que se trata. A admissão de quem
 * já foi empregado, e voltou por diária, é a do dia em que voltou, e não conta.
 */
export function diaDaContratacao(guardada: Funcionario | null, form: Contratada): Dia | null {
  const { admissao } = form
  if (!guardada || !ehFreelancer(guardada) || ehFreelancer(form) || !ehDiaIso(admissao)) return null
  const desde = desdeQuandoVale(guardada, 'vinculo')
  const volta = desde === SEMPRE ? guardada.admissao : desde
  return guardada.contratosAnteriores?.length && admissao === volta ? null : admissao
}

/**
 * O que a ficha volta a dizer de quem recebia por diária até este contrato, se ele afinal não chega a ser; nulo, dos outros, e do que
 * já vem de há meses: esse acaba com a saída.
 */
export function antesDaContratacao(guardada: Funcionario | null): Pick<Funcionario, 'vinculo' | 'admissao'> | null {
  const ultimaDiaria = guardada && ultimoDiaEmQue(guardada, ehFreelancer)
  const comeco = ultimaDiaria && somarDias(ultimaDiaria, 1)
  if (!comeco || comeco !== guardada.admissao || comeco < `${mesAnterior(hoje().slice(0, 7))}-01`) return null
  const volta = desdeQuandoVale(guardada, 'vinculo', ultimaDiaria)
  return { vinculo: naData(guardada, ultimaDiaria).vinculo, admissao: volta === SEMPRE ? '' : volta }
}

/** Quem já trabalhou como empregado só volta à diária depois da saída e do acerto dela; aqui, só se o contrato não valeu dia nenhum. */
export function voltaADiariaSemContrato({ antes, depois }: MudancaDeDocumento): boolean {
  const [era, fica] = [antes, depois] as unknown as (Funcionario | null)[]
  if (!era?.vinculo || !fica || !ehEmpregado(era) || !ehFreelancer(fica)) return true
  return !!antesDaContratacao(era) && ehFreelancer(naData(fica, era.admissao!))
}
