import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { ausenciasDaFrequencia } from '../../agenda/rotulosDeAusencia'
import { MAXIMO_DE_DIAS_DA_AUSENCIA, temFaixaDeHorario } from '../../jornada/ausenciasPorDia'
import { ausenciasDaEscalaPorDia, feriasNoDia } from '../ausencias'

/**
 * As contas de quem não trabalha neste dia: também as de quem saiu da empresa e ainda entra no sistema. De quem não tem ficha não se
 * sabe, e conta-se com ela.
 */
export async function quemNaoTrabalha(
  banco: Banco,
  raiz: string,
  pessoas: readonly Ator[],
  dia: Dia,
): Promise<ReadonlySet<string>> {
  const fichas = new Map(
    pessoas.flatMap(({ uid, perfil }) => (perfil?.funcionarioId ? [[uid, perfil.funcionarioId]] : [])),
  )
  if (!fichas.size) return new Set()
  const ids = [...new Set(fichas.values())]
  const delas: Filtro = ['funcionarioId', 'in', ids]
  const desde = somarDias(dia, -MAXIMO_DE_DIAS_DA_AUSENCIA)
  const [noQuadro, ferias, ocorrencias, ajustes] = await Promise.all([
    banco.buscar<Funcionario>(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', ids]] }),
    banco.buscar<Ferias>(`${raiz}/ferias`, { filtros: [delas] }),
    banco.buscar<Ocorrencia>(`${raiz}/ocorrencias`, { filtros: [delas, ['data', '>=', desde]] }),
    banco.buscar<AjusteDeFrequencia>(`${raiz}/frequencia_ajustes`, { filtros: [delas, ['data', '==', dia]] }),
  ])
  const ausencias = [...ocorrencias, ...ausenciasDaFrequencia(ajustes)]
  const estaFora = (ficha: string) => {
    const dela = ({ funcionarioId }: { funcionarioId: string }) => funcionarioId === ficha
    return (
      noQuadro.some(pessoa => pessoa.id === ficha && !estaAtivaEm(pessoa, dia)) ||
      !!feriasNoDia(ferias.filter(dela), dia) ||
      // Quem foi ao dentista às nove ainda atende o resto do dia.
      ausenciasDaEscalaPorDia(ausencias.filter(uma => dela(uma) && !temFaixaDeHorario(uma))).has(dia)
    )
  }
  return new Set([...fichas].flatMap(([uid, ficha]) => (estaFora(ficha) ? uid : [])))
}

/** O que só estas pessoas ouvem hoje não chega a ninguém que trabalhe. */
export async function estaoTodasFora(...quem: Parameters<typeof quemNaoTrabalha>): Promise<boolean> {
  const [, , pessoas] = quem
  return pessoas.length > 0 && (await quemNaoTrabalha(...quem)).size === pessoas.length
}
