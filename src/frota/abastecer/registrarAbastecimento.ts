/*
 * Saves a refuelling with its signature, its photos and, when the driver paid, the reimbursement
 * request. The form is first turned into records that point to each other through ids made
 * beforehand, while the photos gather in a list. The photos enter the device's queue, then the
 * records go as one batch; the outcome decides whether the queue is sent, kept for later or
 * undone. Callers get the sentence to show, or an AbastecimentoRecusado when the write is
 * rejected.
 */
import type { CamposDe } from '@nuvem/comum/colecoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import {
  descartarDaFila,
  enviarFotosPendentes,
  type FotoParaGuardar,
  guardarFotosNaFila,
} from '@/data/fotos/filaDeFotos'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { posicaoAtual } from '@/data/mapa/posicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia } from '@/data/offline/pendencias'
import { lerQuantidade } from '@/data/texto/quantidade'
import { montarDespesaCampo, montarFotoDaDespesaCampo } from '@/financeiro/reembolsar/despesaCampo'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { caminhoDoCupom, caminhoDoPainelDoAbastecimento } from '../fotos/caminhos'
import { assinaturaDoRegistro } from '../regras/registroDaVistoria'
import type { PessoaDaFrota, Veiculo } from '../tipos'
import { descricaoDoAbastecimento, montarAbastecimento } from './abastecimento'
import { type AbastecimentoDigitado, kmDigitado, momentoDigitado } from './preencher'

/**
 * The position is optional: when none is obtained, the record goes without it. This is the longest
 * that saving is held up for it.
 */
const ESPERA_DA_POSICAO_MS = 6_000
const ESPERA_DA_GRAVACAO_MS = 2_500

/** Feitos ao abrir o formulário: apertar de novo não pede outro reembolso. */
export interface IdsDoAbastecimento {
  abastecimento: string
  despesa: string
  fotoDaDespesa: string
}

/**
 * Call it once per form, not once per press, and again after a refusal.
 */
export const novosIds = (): IdsDoAbastecimento => ({
  abastecimento: novoDocumento('abastecimentos').id,
  despesa: novoDocumento('despesas_campo').id,
  fotoDaDespesa: novoDocumento('despesas_campo_fotos').id,
})

/** O servidor recusou, e nada ficou. Os ids já não servem: uma foto pode ter subido com eles. */
export class AbastecimentoRecusado extends Error {}

interface Registro {
  ids: IdsDoAbastecimento
  form: AbastecimentoDigitado
  veiculo: Pick<Veiculo, 'id' | 'placa' | 'postoId'>
  autor: PessoaDaFrota
}

/** O cupom, o pedido de reembolso e o abastecimento entram juntos, ou nenhum entra. Responde o que dizer. */
export async function registrarAbastecimento({ ids, form, veiculo, autor }: Registro): Promise<string> {
  const { cupom, painel, assinatura, pagamento } = form
  const posicao = await posicaoAtual(ESPERA_DA_POSICAO_MS)
  const orgId = lerOrgIdAtual()
  const fotos: FotoParaGuardar[] = []
  // Returns the path to cite in the record and, as a side effect, lists the photo for the queue.
  // Without an image it does neither, so the record never cites a photo that was not queued.
  const guardar = (caminho: string, dataUrl: string | undefined | null): string | null => {
    if (!dataUrl) return null
    fotos.push({ caminho, dataUrl })
    return caminho
  }
  // Paying from one's own pocket is not enough: with no coupon there is no request, and
  // despesaCampoId stays null. Keeping both conditions in this constant also lets the compiler
  // know, further down, that the coupon is not null.
  const pedeReembolso = pagamento === 'proprio' && cupom !== null
  const abastecimento = montarAbastecimento({
    veiculoId: veiculo.id,
    placa: veiculo.placa,
    em: momentoDigitado(form),
    km: kmDigitado(form.km),
    litros: lerQuantidade(form.litros),
    valorCentavos: form.valorCentavos,
    combustivel: form.combustivel,
    tanqueCheio: form.tanqueCheio,
    fornecedor: form.fornecedor,
    cupom: guardar(caminhoDoCupom(orgId, autor.uid, ids.abastecimento), cupom),
    fotoPainel: guardar(caminhoDoPainelDoAbastecimento(orgId, autor.uid, ids.abastecimento), painel?.dataUrl),
    fotoPainelOrigem: painel?.origem ?? null,
    fotoPainelHash: painel?.hash ?? null,
    assinado: assinatura !== null,
    geo: posicao && { lat: posicao.lat, lng: posicao.lng, precisao: posicao.precisaoM },
    pagamento,
    despesaCampoId: pedeReembolso ? ids.despesa : null,
    motorista: form.motorista,
    autor,
  })

  const novo = <Nome extends string>(name: Nome, id: string, data: CamposDe<Nome>): ItemDoLote => ({
    name,
    id,
    data,
    criar: true,
  })
  // The signature is stored under the refuelling's own id, which is how the access rules find the
  // refuelling from it.
  const itens = [novo('abastecimentos', ids.abastecimento, abastecimento)]
  if (assinatura)
    itens.push(novo('frota_assinaturas', ids.abastecimento, assinaturaDoRegistro(abastecimento, assinatura)))
  if (pedeReembolso) {
    // One author and one instant for both the expense and its photo, so the two cannot disagree.
    const envio = { porUid: autor.uid, porNome: autor.nome, emISO: agoraEmISO() }
    const foto = montarFotoDaDespesaCampo({ ...envio, despesaCampoId: ids.despesa, dataUrl: cupom })
    const despesa = montarDespesaCampo({
      ...envio,
      data: abastecimento.data,
      valorCentavos: abastecimento.valorCentavos,
      tipo: 'combustivel',
      postoId: veiculo.postoId || null,
      postoNome: null,
      descricao: descricaoDoAbastecimento(abastecimento),
      geo: posicao,
      qtdFotos: 1,
    })
    // Placed at the front, giving the order photo, expense, refuelling, signature. The coupon
    // travels here inside the photo record, besides going to the queue as a file.
    itens.unshift(novo('despesas_campo_fotos', ids.fotoDaDespesa, foto), novo('despesas_campo', ids.despesa, despesa))
  }

  // Must come before the write: if the connection drops or the app closes midway, the photos cited
  // by the record are already kept on the device.
  await guardarFotosNaFila(fotos)
  const desfecho = await gravarComPendencia(
    gravarEmLote(itens),
    ESPERA_DA_GRAVACAO_MS,
    `Abastecimento ${veiculo.placa}`,
  )
  if (desfecho.rejeitado) {
    // A refused write must not linger as pending, nor its photos stay waiting to be sent, so both
    // are cleared before the error is thrown.
    if (desfecho.pendenciaId) dispensarPendencia(desfecho.pendenciaId)
    await descartarDaFila(fotos.map(({ caminho }) => caminho))
    throw new AbastecimentoRecusado(
      desfecho.porque
        ? `${desfecho.porque} Nada foi gravado.`
        : 'O sistema recusou o abastecimento (sem permissão ou dados inválidos). Nada foi gravado.',
    )
  }
  // Not awaited, so the answer does not depend on the upload. It comes after the refusal branch
  // because the photos of a refused record must not be sent.
  void enviarFotosPendentes()
  // No refusal but no confirmation either: the write is still pending, and the user must not be
  // told that the reimbursement has already reached the queue.
  if (!desfecho.sincronizado)
    return 'Abastecimento guardado no aparelho (sem internet) — sobe sozinho quando o sinal voltar.'
  return pedeReembolso
    ? 'Abastecimento registrado e o reembolso foi para a fila do financeiro.'
    : 'Abastecimento registrado.'
}
