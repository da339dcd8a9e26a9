/*
 * Puts back damage that a finished repair had wrongly cleared, in the two places where a later
 * inspection is compared: the car's known earlier state and the pending inspections made since. It
 * works inside the caller's transaction, and both places receive the same set of damaged parts.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import { lerEstadoConhecido } from '../regras/estadoConhecido'
import type { ParteId } from '../regras/partesDoVeiculo'
import type { ManutencaoFrota, ParteDaVistoria, Vistoria } from '../tipos'
import { consertosDoCarro, ultimasVistorias } from './carroNaTransacao'

/**
 * Used when no earlier inspection saw the damage: the part still counts as damaged, only without
 * details.
 */
const SEM_PORMENORES: ParteDaVistoria = { situacao: 'avaria', avarias: [], observacao: '', fotos: [] }

/** Como a última vistoria de antes da baixa as viu. */
function comoEstavam(partes: readonly ParteId[], anteriores: readonly Vistoria[]): Record<string, ParteDaVistoria> {
  const vista = (id: ParteId) =>
    anteriores.find(({ status, partes: vistas }) => status !== 'Reprovada' && vistas[id]?.situacao === 'avaria')
      ?.partes[id]
  // Photos are dropped even when the damage was found in an earlier inspection.
  return Object.fromEntries(partes.map(id => [id, { ...(vista(id) ?? SEM_PORMENORES), fotos: [] }]))
}

/** As avarias que a baixa deu por consertadas e afinal não estavam: quem levou o carro desde então não responde por elas. */
export async function tornarAConstar(
  t: Transacao,
  ambiente: string,
  { veiculoId, concluidaEm }: Pick<ManutencaoFrota, 'veiculoId' | 'concluidaEm'>,
  porEngano: readonly ParteId[],
): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const consertos = await consertosDoCarro(t, ambiente, veiculoId)
  // With p and q cleared by mistake and another repair covering q at or after concluidaEm, only p
  // comes back.
  const ficaram = porEngano.filter(id => !consertos.some(({ em, partes }) => em >= concluidaEm && partes.includes(id)))
  const avarias = comoEstavam(ficaram, await ultimasVistorias(t, ambiente, veiculoId, [['em', '<=', concluidaEm]]))
  const estado = lerEstadoConhecido(await t.ler(`${raiz}/frota_estados/${veiculoId}`), veiculoId)
  // avarias is spread first, so a part already recorded there keeps its own entry.
  if (estado)
    t.atualizar(`${raiz}/frota_estados/${veiculoId}`, {
      anterior: { ...estado.anterior, partes: { ...avarias, ...estado.anterior.partes } },
    })
  for (const { id, status, comparadaCom } of await ultimasVistorias(t, ambiente, veiculoId, [['em', '>', concluidaEm]]))
    if (status === 'Pendente' && comparadaCom)
      t.atualizar(`${raiz}/vistorias/${id}`, {
        comparadaCom: { ...comparadaCom, partes: { ...avarias, ...comparadaCom.partes } },
      })
}
