import { ANTERIORES } from '@nuvem/comum/anteriores'
import { iguais } from '@nuvem/comum/consulta'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Funcionario } from '@/cadastro/tipos'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { cadastroEhDoEvento } from '../../eventos/servidor/refazer'
import { fichaQueMuda } from '../../pessoas/desligamento/servidor/voltaAoQuadro'
import type { EventoEsocial } from '../../tipos'
import type { EntradaDaAlteracaoContratual } from '../alteracoes'
import type { EntradaDaAdmissao } from '../entradaDaAdmissao'

type Admissao = EventoEsocial<EntradaDaAdmissao>

const gravarAMatricula = (mesa: MesaDoEsocial, { id }: Funcionario, matricula: unknown) =>
  mesa.t.atualizar(`${mesa.raiz}/funcionarios/${id}`, { 'esocial.matriculaNoEsocial': matricula })

/** O governo conhece a pessoa por esta matrícula, ainda que depois se mude a da ficha. */
export async function guardarAMatricula(admissao: Admissao, mesa: MesaDoEsocial): Promise<void> {
  const matricula = admissao.entrada?.contrato.matricula
  const ficha = matricula && (await fichaQueMuda(mesa, admissao))
  if (!ficha || ficha.esocial?.matriculaNoEsocial || !(await cadastroEhDoEvento(mesa, admissao))) return
  gravarAMatricula(mesa, ficha, matricula)
}

/** Excluída a admissão, a que se mandar de novo leva a matrícula da ficha. A de uma transferência veio da outra empresa. */
export async function esquecerAMatricula({ entrada, ...admissao }: Admissao, mesa: MesaDoEsocial): Promise<void> {
  const ficha = entrada && !entrada.sucessao && (await fichaQueMuda(mesa, admissao))
  if (ficha && ficha.esocial?.matriculaNoEsocial === entrada.contrato.matricula)
    gravarAMatricula(mesa, ficha, new MarcaDeEscrita({ $m: 'apagar' }))
}

const DO_VINCULO = ['codCateg', 'tpContr', 'dtTerm', 'aprendiz'] as const
const LEMBRADOS: readonly string[] = ['vinculo', 'experienciaDias', 'experienciaProrrogacaoDias']

/**
 * O vínculo que mudou depois da admissão já foi num S-2206, e não se leva a ela ao retificá-la. Só faz falta às fichas que
 * não guardaram o de então.
 */
export function comOVinculoDaAdmissao(
  entrada: EntradaDaAdmissao,
  { [ANTERIORES]: anteriores = [] }: Funcionario,
  anterior: Admissao | undefined,
  eventos: readonly EventoEsocial[],
): EntradaDaAdmissao {
  const aceita = anterior?.situacao === 'aceito' && anterior.entrada
  if (!aceita || anteriores.some(({ campo }) => LEMBRADOS.includes(campo))) return entrada
  const doVinculo = (contrato: Partial<EntradaDaAdmissao['contrato']> = {}) =>
    Object.fromEntries(DO_VINCULO.map(campo => [campo, contrato[campo] ?? null]))
  const mudouDepois = (eventos as readonly EventoEsocial<Partial<EntradaDaAlteracaoContratual>>[]).some(
    evento =>
      evento.codigo === 'S-2206' &&
      evento.situacao === 'aceito' &&
      !iguais(doVinculo(evento.entrada?.contrato), doVinculo(aceita.contrato)),
  )
  if (!mudouDepois) return entrada
  return { ...entrada, vinculo: aceita.vinculo, contrato: { ...entrada.contrato, ...doVinculo(aceita.contrato) } }
}
