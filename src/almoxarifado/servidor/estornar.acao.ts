/*
 * Undoes a stock document by writing a second one that points back to it, all in one transaction.
 * The original is read first, since permission, reach and destination are judged from its
 * contents, and the refusals come before any write. Then the reversal is posted on the mesa, and
 * the requisition, the repeated-invoice warnings, the average cost and the last-movement day are
 * put right. The last two rewrite balances held in the mesa, so guardarSaldos stays at the end.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { mudarNaMesa } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { permissaoDoMovimento } from '@/sessao/permissoes/acoes'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { comOsAcertosDoEstorno, contagemDoAjuste, fraseDosAcertos } from '../saldos/acertosDasContagens'
import { custoMedioSem } from '../saldos/custoMedio'
import { diaDoDocumento, quandoFoi } from '../saldos/documentosQueValem'
import { type QuemTem, quemTem, saldoDoDestino } from '../saldos/posse'
import { emMilesimos, quantidadeDaLinha } from '../saldos/quantidades'
import { chaveDaLinha } from '../saldos/saldo'
import type { DocumentoDoAlmoxarifado, MovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado, exigirPermissao } from './acao'
import { alcancarDestino } from './destino'
import { documentosDeQuemTem } from './documentosDeQuemTem'
import { calarSobreOEstornado } from './entradasDaNota'
import { historiaDoQueSeContou } from './historiaDasContagens'
import { escreverDocumento, MesaDoEstoque } from './mesaDoEstoque'
import { devolverARequisicao } from './requisicaoNaMesa'

/** Estornar a entrega do que já voltou somaria duas vezes o mesmo material à prateleira. */
async function exigirQueAindaEstejaFora(
  { t, raiz }: MesaDoEstoque,
  { id, linhas }: DocumentoDoAlmoxarifado,
  dono: QuemTem,
): Promise<void> {
  // O que se repôs por extravio não voltou à prateleira: aqui só contam as devoluções.
  const documentos = (await documentosDeQuemTem(t, raiz, dono)).map(documento => ({ ...documento, motivo: null }))
  // What this delivery still accounts for is the owner's balance with it minus the balance without
  // it. If those are 3 and 0 for a line of 5, just 3 are still out, and the reversal is refused.
  const comEla = saldoDoDestino(documentos, dono)
  const semEla = saldoDoDestino(
    documentos.filter(documento => documento.id !== id),
    dono,
  )
  // Lines with the same key are summed before comparing: two lines of 2 and 3 need 5 still out,
  // where one by one both would pass with 3.
  const sairam = agruparPor(linhas, chaveDaLinha)
  for (const [chave, dela] of sairam) {
    const fora = emMilesimos((comEla.get(chave) ?? 0) - (semEla.get(chave) ?? 0))
    if (fora < emMilesimos(somaDe(dela, quantidadeDaLinha)))
      throw recusa(`${dela[0]!.nome} já voltou ao almoxarifado. Estorne antes a devolução.`)
  }
}

const ULTIMA = { saida: 'ultimaSaida', entrada: 'ultimaEntrada' } as const
/**
 * If none of these newest movements serves, the balance is left without its last day.
 */
const MOVIMENTOS_A_VER = 100

/** A última saída, ou entrada, do item volta a ser a de antes da que nunca houve. */
async function voltarAUltima(
  { t, raiz, saldos }: MesaDoEstoque,
  { id, tipo, linhas, ...documento }: DocumentoDoAlmoxarifado,
): Promise<void> {
  if (tipo !== 'saida' && tipo !== 'entrada') return
  for (const itemId of new Set(linhas.map(linha => linha.itemId))) {
    const { [ULTIMA[tipo]]: ultima, ...saldo } = saldos.get(itemId)!
    // A different day in the balance was set by another movement, and undoing this one does not
    // change it.
    if (ultima !== diaDoDocumento(documento)) continue
    const movimentos = await t.buscar<MovimentoDoAlmoxarifado>(`${raiz}/almox_movimentos`, {
      filtros: [
        ['itemId', '==', itemId],
        ['tipo', '==', tipo],
      ],
      ordem: [['quando', 'desc']],
      limite: MOVIMENTOS_A_VER,
    })
    // A transaction does not see its own writes, so the reversal just written is missing from this
    // search and the document's own id is added by hand.
    const estornados = new Set([id, ...movimentos.map(({ estornaDocumentoId }) => estornaDocumentoId)])
    const deAntes = movimentos.find(um => !um.estorno && !estornados.has(um.documentoId))
    // The old day was already taken out of saldo, so with no earlier movement the field
    // disappears. If the 10th is undone and the newest one still standing is of the 3rd, the 3rd
    // comes back.
    saldos.set(itemId, { ...saldo, ...(deAntes && { [ULTIMA[tipo]]: diaDoDocumento(deAntes) }) })
  }
}

/** O custo médio volta ao que seria sem a compra que nunca houve. */
async function refazerOCusto({ t, raiz, saldos }: MesaDoEstoque, estorno: DocumentoDoAlmoxarifado): Promise<void> {
  if (estorno.tipo !== 'entrada') return
  for (const itemId of new Set(estorno.linhas.map(linha => linha.itemId))) {
    const movimentos = await t.buscar<MovimentoDoAlmoxarifado>(`${raiz}/almox_movimentos`, {
      filtros: [['itemId', '==', itemId]],
    })
    const medio = custoMedioSem(estorno, itemId, movimentos)
    const { custoMedioCentavos: _, ...saldo } = saldos.get(itemId)!
    // Compared with null, so an average of 0 is kept; with null the balance is saved without an
    // average.
    saldos.set(itemId, { ...saldo, ...(medio !== null && { custoMedioCentavos: medio }) })
  }
}

export default acaoDoAlmoxarifado({
  entrada: z.object({ documentoId: umId, motivo: z.string().trim().max(500) }),
  executar({ documentoId, motivo }, contexto) {
    const { ator, banco } = contexto
    return banco.transacao(async t => {
      const mesa = new MesaDoEstoque(t, contexto)
      const caminho = `${mesa.raiz}/almox_documentos/${documentoId}`
      const original = await t.ler<DocumentoDoAlmoxarifado>(caminho)
      // Out of reach answers the same as gone, so the reply does not tell that the document
      // exists.
      if (!original || !estaAoAlcance('almox_documentos', ator, { id: documentoId, dados: { ...original } }))
        throw new ErroDaNuvem('not-found', 'Este documento não existe mais.')
      exigirPermissao(ator, permissaoDoMovimento(original.tipo)!)
      await alcancarDestino(contexto, original.destino)
      // The schema accepts an empty reason, which is refused here with a sentence the person can
      // read.
      if (!motivo) throw recusa('Diga por que o documento é estornado.')
      if (original.estornaDocumentoId) throw recusa('Um estorno não se estorna. Grave o documento de novo.')
      if (original.estornadoPor) throw recusa(`O documento ${original.numero} já foi estornado.`)
      // For anything but a delivery to someone quemTem recognises, dono is null and nothing has to
      // be still out.
      const dono = original.tipo === 'saida' ? quemTem(original.destino) : null
      if (dono) await exigirQueAindaEstejaFora(mesa, original, dono)

      await mesa.trazer(original.linhas.map(({ itemId }) => itemId))
      // A prova é da entrega, e não do estorno; o que havia para conferir também.
      const { confirmacaoFacial, fotoComprovacao, assinadoPeloRosto, assinatura, orientacaoPor, ...semProva } = original
      const { paraConferir, chegouEm, enviadoPor, lancadoPor, refaz, ...campos } = semProva
      const historia = await historiaDoQueSeContou(mesa, quandoFoi(original), original.linhas)
      const linhas = comOsAcertosDoEstorno(original, mesa.quando, historia)
      // Built from the original's id, so document abc has one possible reversal id, estorno_abc.
      const estornoId = `estorno_${documentoId}`
      const estorno = escreverDocumento(mesa, {
        ...campos,
        id: estornoId,
        numero: await mesa.proximoNumero('MAT'),
        chaveIdempotencia: estornoId,
        quando: mesa.quando,
        observacao: [motivo, fraseDosAcertos(linhas, contagemDoAjuste(historia.contagens, documentoId))]
          .filter(Boolean)
          .join(' — '),
        linhas,
        criadoPor: { uid: ator.uid, nome: ator.nome },
        estornaDocumentoId: documentoId,
      })
      mudarNaMesa(mesa, 'almox_documentos', original, { estornadoPor: estornoId })
      await devolverARequisicao(mesa, estorno)
      await calarSobreOEstornado(mesa, original)
      // This and the next step replace entries of mesa.saldos, so they come after the posting,
      // whose balances they correct, and before the saving.
      await refazerOCusto(mesa, estorno)
      await voltarAUltima(mesa, original)
      mesa.guardarSaldos()
      return estorno
    })
  },
})
