/*
 * Moves one ronda's windows, from desde onwards, out of the former client's night summaries and
 * into the present client's. A single transaction reads those summaries once, splits each placar
 * and rewrites both sides, so no window ends up under both clients or neither.
 */
import type { Banco } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { idDoResumo, type ResumoDaNoite } from '../../baseamento/resumoDaNoite'
import type { Ronda } from '../../tipos'
import { lugarDaVolta } from '../rondaProgramacao'

/** As noites que já se contaram vão com a ronda, como foram contadas: o que se mandou por e-mail fica com quem o recebeu. */
export const passarPlacares = (
  banco: Banco,
  raiz: string,
  { era, ronda, desde }: { era: Ronda; ronda: Ronda; desde: Dia },
): Promise<void> =>
  banco.transacao(async t => {
    const contados = await t.buscar<ResumoDaNoite>(`${raiz}/rondas_resumos`, { filtros: [['data', '>=', desde]] })
    const porId = new Map(contados.map(resumo => [resumo.id, resumo]))
    for (const { id, data, clienteId: de, postoId, placar = [], porAcabar } of contados) {
      const { clienteId, postoId: ondeEra } = lugarDaVolta(ronda, data)
      const passam = placar.filter(({ rondaId }) => rondaId === ronda.id)
      const passou = de === lugarDaVolta(era, data).clienteId && postoId === (ondeEra ?? '')
      // A summary already under the new client has clienteId equal to de, so running this again
      // adds nothing twice.
      if (!clienteId || clienteId === de || !passou || !passam.length) continue
      const ficam = placar.filter(janela => !passam.includes(janela))
      if (ficam.length) t.atualizar(`${raiz}/rondas_resumos/${id}`, { placar: ficam })
      else t.apagar(`${raiz}/rondas_resumos/${id}`)
      const outro = porId.get(idDoResumo(clienteId, data, postoId))
      // With [a, b] here, a moving, and [c] already there, this summary keeps [b] and the other
      // becomes [c, a]; porAcabar on either side carries over.
      t.gravar(`${raiz}/rondas_resumos/${idDoResumo(clienteId, data, postoId)}`, {
        data,
        clienteId,
        postoId,
        placar: [...(outro?.placar ?? []), ...passam],
        ...((porAcabar || outro?.porAcabar) && { porAcabar: true }),
      })
      // Já não é verdade que nessa noite não tinha nenhuma janela.
      const semNenhuma = porId.get(idDoResumo(clienteId, data))
      if (postoId && semNenhuma && !semNenhuma.placar.length) t.apagar(`${raiz}/rondas_resumos/${semNenhuma.id}`)
    }
  })
