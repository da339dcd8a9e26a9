/*
 * Undoes a transfer between companies: the person's record goes back to the origin and the
 * transfer is kept, marked as undone. The work runs in two phases. First come the reads and
 * refusals: the transfer exists, the limits allow both companies, podeDesfazerTransferencia
 * agrees, no termination is confirmed, and no payroll is closed at the destination. Then come the
 * writes, which discard the leftover events, restore the record from the snapshot in fichaAntes,
 * stamp the transfer and log the reason in both companies.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { mudarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { COLECOES_DO_ESOCIAL } from '../../../eventos/colecoes'
import { type MesaDoEsocial, naMesa, semIndefinidos } from '../../../eventos/servidor/mesa'
import { motivoEscrito } from '../../../eventos/servidor/pedidoSobreEvento'
import { retirarEvento } from '../../../eventos/servidor/rascunhos'
import { eventosDaPessoa, fichaPedida, mesaDaSaida } from '../../servidor/daPessoa'
import { mesFechadoCom } from '../conferirTransferencia'
import { podeDesfazerTransferencia, type TransferenciaEntreEmpresas } from '../transferencia'
import { folhasFechadasDesde } from './folhasFechadas'

/** O que o destino já pagou voltaria a ser da origem, que o pagaria outra vez. */
async function conferirAFolhaDoDestino(mesa: MesaDoEsocial, registro: TransferenciaEntreEmpresas): Promise<void> {
  // Looks at closed payrolls from the month of arrival onwards: a dtTransf of 2024-03-16 gives
  // 2024-03. Finding none ends the check quietly, and the company names are read only when a
  // refusal has to be worded.
  const { empresaDestinoId, empresaOrigemId, funcionarioId, dtTransf } = registro
  const mes = dtTransf.slice(0, 7)
  const folhas = await folhasFechadasDesde(mesa, empresaDestinoId, funcionarioId, mes)
  const fechado = mesFechadoCom(folhas, empresaDestinoId, funcionarioId, mes)
  if (!fechado) return
  const [{ nome: destino }, { nome: origem }] = [
    await mesa.empresa(empresaDestinoId),
    await mesa.empresa(empresaOrigemId),
  ]
  throw new RecusaDoEsocial(
    `A folha de ${mesBr(fechado)} de ${destino} já foi FECHADA com esta pessoa, e desfeita a transferência esse mês é de ${origem}: sairia duas vezes. Reabra antes a folha em ${destino} (Pré-folha → Reabrir).`,
  )
}

export default acaoDoEsocial({
  entrada: z.object({ transferenciaId: umId, motivo: motivoEscrito }),
  executar: ({ transferenciaId, motivo }, contexto) =>
    naMesa(contexto, async mesa => {
      const registro = await mesa.ler<TransferenciaEntreEmpresas>(COLECOES_DO_ESOCIAL.transferencias, transferenciaId)
      if (!registro) throw new RecusaDoEsocial('Não há transferência registrada para esta pessoa.')
      const empresas = [registro.empresaOrigemId, registro.empresaDestinoId]
      await conferirLimites(contexto, { empresa: empresas })
      const ficha = await fichaPedida(mesa, registro.funcionarioId)
      // The decision is taken on the record as it stands now, not as it was at the transfer, so a
      // later move or a newer transfer is noticed. A non-null porque is the refusal text;
      // otherwise descartaveis lists the events to drop.
      const { porque, descartaveis } = podeDesfazerTransferencia({
        registro,
        fichaEmpresaId: ficha.empresaId,
        fichaTransferenciaId: ficha.transferenciaId,
        eventos: await eventosDaPessoa(mesa, ficha.id),
      })
      if (porque) throw new RecusaDoEsocial(porque)
      if (ficha.rescisaoId)
        throw new RecusaDoEsocial('A pessoa tem um desligamento confirmado no destino: desfaça a confirmação antes.')
      // This is the last check, placed before the first discard so that a closed payroll stops the
      // action with nothing changed by it.
      await conferirAFolhaDoDestino(mesa, registro)
      for (const evento of descartaveis) await retirarEvento(mesa, evento, 'descartado', motivo)
      // These are the values saved when the transfer was made. In a chain from A to B to C,
      // undoing the second step points the record back at the transfer from A to B.
      const { transferenciaId: anterior = '', transferencia, admissaoNoGoverno } = registro.fichaAntes
      const saida = mesaDaSaida(mesa, ficha.id)
      // The esocial block starts from its current content, so edits made there since the transfer
      // survive; only transferencia and admissaoNoGoverno return to their saved values. From
      // empresasAnteriores only this transfer's entry is taken out, leaving older passages in
      // place.
      mudarComData(saida, 'funcionarios', ficha, {
        empresaId: registro.empresaOrigemId,
        transferenciaId: anterior,
        // Da matriz à filial, a transferência não mexeu no que o governo sabe da pessoa.
        ...(!registro.mesmoEmpregador && {
          esocial: semIndefinidos({ ...ficha.esocial, transferencia, admissaoNoGoverno }),
        }),
        empresasAnteriores: ficha.empresasAnteriores?.filter(uma => uma.transferenciaId !== transferenciaId) ?? [],
      })
      // The changed situacao makes a second attempt fail in podeDesfazerTransferencia, which
      // accepts only 'feita'.
      const desfeita = { situacao: 'desfeita', desfeitaEm: agoraEmISO(), desfeitaPor: contexto.ator.nome, motivo }
      mudarComData(saida, COLECOES_DO_ESOCIAL.transferencias, registro, desfeita)
      for (const id of empresas) mesa.anotar('desfazerTransferencia', id, `${ficha.nome}: ${motivo}`)
      return { transferenciaId }
    }),
})
