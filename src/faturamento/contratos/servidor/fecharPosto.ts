import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { desdeQuandoVale } from '@/data/passado/passado'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { POSTO_ATIVO, POSTO_INATIVO, postoAtivo } from '@/escalas/jornada/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'

interface FechoDoPosto {
  ambiente: string
  posto: Posto
  /** O primeiro em que já não funciona. */
  dia: Dia
}

function mudarPosto(t: Transacao, { ambiente, posto, dia }: FechoDoPosto, mudanca: Pick<Posto, 'status' | 'fechaEm'>) {
  t.atualizar(`orgs/${ambiente}/postos/${posto.id}`, { ...mudanca, ...(mudanca.status && { valeDesde: dia }) })
  anotarDaRotina(t, ambiente, {
    acao: 'alteracao',
    colecao: 'postos',
    docId: posto.id,
    antes: posto,
    depois: { ...posto, ...mudanca },
  })
}

/** O cadastro diz como o posto está hoje: até o dia chegar, só fica marcado. */
export function fecharPosto(t: Transacao, fecho: FechoDoPosto, hoje: Dia): void {
  if (fecho.dia > hoje) mudarPosto(t, fecho, { fechaEm: fecho.dia })
  else mudarPosto(t, fecho, { fechaEm: null, ...(postoAtivo(fecho.posto) && { status: POSTO_INATIVO }) })
}

/** O posto fica como se nunca se tivesse dito que fechava nesse dia. No que fechou noutro, por outra razão, não se mexe. */
export function manterPostoAberto(t: Transacao, fecho: FechoDoPosto): void {
  const { posto, dia } = fecho
  if (posto.fechaEm === dia) mudarPosto(t, fecho, { fechaEm: null })
  else if (!postoAtivo(posto) && desdeQuandoVale(posto, 'status') === dia) mudarPosto(t, fecho, { status: POSTO_ATIVO })
}
