import { SEMPRE } from '@nuvem/comum/anteriores'
import type { Transacao } from '@nuvem/servidor/banco'
import { POSTO_ATIVO, POSTO_INATIVO, postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { desdeQuandoVale } from '@/data/passado/passado'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'

interface FechoDoPosto {
  ambiente: string
  posto: Posto
  /** O primeiro em que já não funciona. */
  dia: Dia
}

function mudarPosto(
  t: Transacao,
  { ambiente, posto, dia }: FechoDoPosto,
  mudanca: Pick<Posto, 'status' | 'fechaEm' | 'fechavaEm'>,
) {
  t.atualizar(`orgs/${ambiente}/postos/${posto.id}`, { ...mudanca, ...(mudanca.status && { valeDesde: dia }) })
  anotarDaRotina(t, ambiente, {
    acao: 'alteracao',
    colecao: 'postos',
    docId: posto.id,
    antes: posto,
    depois: { ...posto, ...mudanca },
  })
}

/** Já estava fechado: só muda o dia desde o qual o está. */
function fecharNoutroDia(t: Transacao, { ambiente, posto, dia }: FechoDoPosto, fechavaEm: Dia | null) {
  const valiaDesde = desdeQuandoVale(posto, 'status')
  const mudanca = { valeDesde: dia, valiaDesde, mudamDeDia: ['status'] }
  t.atualizar(`orgs/${ambiente}/postos/${posto.id}`, { fechaEm: null, fechavaEm, ...mudanca })
}

/** O cadastro diz como o posto está hoje: até o dia chegar, só fica marcado. */
export function fecharPosto(t: Transacao, fecho: FechoDoPosto, hoje: Dia): void {
  const { posto, dia } = fecho
  const fechou = postoAtivo(posto) ? SEMPRE : desdeQuandoVale(posto, 'status')
  if (dia > hoje) mudarPosto(t, fecho, { fechaEm: dia })
  else if (fechou !== SEMPRE && fechou > dia) fecharNoutroDia(t, fecho, fechou)
  else mudarPosto(t, fecho, { fechaEm: null, ...(postoAtivo(posto) && { status: POSTO_INATIVO, fechavaEm: null }) })
}

/** O posto fica como se nunca se tivesse dito que fechava nesse dia. No que fechou noutro, por outra razão, não se mexe. */
export function manterPostoAberto(t: Transacao, fecho: FechoDoPosto): void {
  const { posto, dia } = fecho
  if (posto.fechaEm === dia) mudarPosto(t, fecho, { fechaEm: null })
  else if (postoAtivo(posto) || desdeQuandoVale(posto, 'status') !== dia) return
  else if (posto.fechavaEm) fecharNoutroDia(t, { ...fecho, dia: posto.fechavaEm }, null)
  else mudarPosto(t, fecho, { status: POSTO_ATIVO })
}
