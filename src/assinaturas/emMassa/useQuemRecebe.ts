/*
 * Turns the choice of source into the people of a batch. The three sources are worked out side by
 * side, each memoised on its own inputs, and fonte decides at the end which one is counted and
 * which one becomes recipients. Employees pass through the company, then the filter, then the
 * removals by hand, whereas contacts and spreadsheet lines come straight from their own lists.
 */
import { useMemo } from 'react'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { useEmpresa } from '@/sessao/empresa'
import { membrosDoGrupo } from '../contatos/contato'
import { lerPlanilhaDeContatos } from '../contatos/planilhaDeContatos'
import type { useBaseDaFicha } from '../modelos/useBaseDaFicha'
import type { ContatoDeAssinatura } from '../tipos'
import { type DestinatarioEmMassa, destinatariosDoLote, fichasPorCpf } from './destinatarios'
import { escolherFichasParaEnvio, type FiltroDoLote } from './escolherFichas'

type FonteDoLote = 'colaboradores' | 'grupo' | 'planilha'

export interface EscolhaDeQuemRecebe {
  fonte: FonteDoLote
  filtro: FiltroDoLote
  /** Os ids de quem se tirou à mão. */
  tirados: ReadonlySet<string>
  grupoId: string
  planilha: string
}

type ComoSeEnvia = Omit<Parameters<typeof destinatariosDoLote>[0], 'valoresDe'>

/** As pessoas de um lote, venham do quadro, de um grupo de contatos ou de uma planilha. */
export function useQuemRecebe(
  { fonte, filtro, tirados, grupoId, planilha }: EscolhaDeQuemRecebe,
  base: ReturnType<typeof useBaseDaFicha>,
  contatos: readonly ContatoDeAssinatura[],
) {
  const { pertenceEmpresa } = useEmpresa()
  const selecao = useMemo(() => {
    // One day for both steps: the company of a ficha is looked up for the same date that the
    // filter receives.
    const dia = hoje()
    const daEmpresa = base.fichas.filter(ficha => pertenceEmpresa(empresaNoDia(ficha, dia)))
    return escolherFichasParaEnvio(daEmpresa, base.escalas, base.postos, filtro, dia)
  }, [base.fichas, base.escalas, base.postos, filtro, pertenceEmpresa])
  const daPlanilha = useMemo(() => lerPlanilhaDeContatos(planilha), [planilha])
  // Covers the fichas of all companies, not just the selected one, unlike selecao; this is the
  // index handed to destinatariosDoLote.
  const porCpf = useMemo(() => fichasPorCpf(base.fichas), [base.fichas])
  // Removals are kept apart from the filter, so someone taken out stays out when a new filter
  // brings them back.
  const escolhidos: Funcionario[] = useMemo(
    () => selecao.escolhidos.filter(({ id }) => !tirados.has(id)),
    [selecao, tirados],
  )
  const doGrupo = useMemo(() => membrosDoGrupo(contatos, grupoId), [contatos, grupoId])
  const quantos = { colaboradores: escolhidos.length, grupo: doGrupo.length, planilha: daPlanilha.linhas.length }[fonte]

  function destinatarios(como: ComoSeEnvia, empresaId: string): DestinatarioEmMassa[] {
    const { daFicha, doContato, daLinha } = destinatariosDoLote(
      {
        ...como,
        // O colaborador tem a sua empregadora, diga o lote o que disser.
        valoresDe: pessoa => base.valoresDe(pessoa, pessoa.funcionarioId ? '' : empresaId),
      },
      porCpf,
    )
    if (fonte === 'colaboradores') return escolhidos.map(daFicha)
    return fonte === 'grupo' ? doGrupo.map(doContato) : daPlanilha.linhas.map(daLinha)
  }

  return { selecao, escolhidos, daPlanilha, quantos, destinatarios }
}
