/*
 * Turns a stock request into a numbered, complete document and posts it, keeping items and
 * balances in memory for the length of one transaction. Preparing loads the items, refuses or
 * notes what is wrong, and rebuilds late or redone documents as things stood on their day. Writing
 * posts the result on the balances in memory and creates the document, its movements and the
 * signature drawing. Neither saves the balances: the caller does so with guardarSaldos, after the
 * last document.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { criarNaMesa, type MesaDeAlguem } from '@/data/servidor/mesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { comOsAcertosDoTardio } from '../saldos/acertosDasContagens'
import { comTodosOsTamanhos, problemaDoDocumento, tamanhoServe } from '../saldos/conferirDocumento'
import { pelaOrdemEmQueEntraram } from '../saldos/custoMedio'
import { diaEmQueFoi, quandoFoi } from '../saldos/documentosQueValem'
import { instanteDoNegocio } from '../saldos/instante'
import { lancarNoEstoque, type SaldosNaMesa } from '../saldos/lancarNoEstoque'
import { linhaDoDocumento } from '../saldos/linhaDoDocumento'
import { localCentralDoAlmoxarifado, nomeDoAlmoxarifado } from '../saldos/locais'
import type {
  DocumentoDoAlmoxarifado,
  DocumentoParaGravar,
  ItemDoAlmoxarifado,
  LinhaDoDocumento,
  LocalDoAlmoxarifado,
  MovimentoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { type DestinoConferido, destinoNoDia } from './destino'
import { entradasDaMesmaNota } from './entradasDaNota'
import { historiaDoQueSeContou } from './historiaDasContagens'
import { oQueRefaz } from './oQueRefaz'

/**
 * O estoque dentro de uma transação. Uma transação não vê o que já escreveu: os saldos ficam aqui, por quantos documentos
 * passarem, e vão todos para o banco em `guardarSaldos`.
 */
export class MesaDoEstoque implements MesaDeAlguem {
  readonly itens = new Map<string, ItemDoAlmoxarifado>()
  readonly saldos: SaldosNaMesa = new Map()
  /**
   * The balance as it was read, or undefined if there was none. Having the key means the item was
   * already fetched; the value shows later whether the balance changed.
   */
  private readonly lidos = new Map<string, SaldoDoAlmoxarifado | undefined>()
  readonly raiz: string
  readonly ator: Ator
  readonly agora = agoraEmISO()
  /** A mesma hora, como o estoque a guarda. */
  readonly quando = instanteDoNegocio(Date.parse(this.agora))

  constructor(
    readonly t: Transacao,
    readonly contexto: Pick<Contexto, 'banco' | 'ator'>,
  ) {
    this.ator = contexto.ator
    this.raiz = `orgs/${this.ator.orgId}`
  }

  async trazer(itemIds: Iterable<string>): Promise<void> {
    // What was already fetched is not read again: the database would give back the old balance and
    // erase what an earlier document posted on this mesa.
    const novos = [...new Set(itemIds)].filter(id => !this.lidos.has(id))
    await Promise.all(
      novos.map(async id => {
        const [item, saldo] = await Promise.all([
          this.t.ler<ItemDoAlmoxarifado>(`${this.raiz}/almox_itens/${id}`),
          this.t.ler<SaldoDoAlmoxarifado>(`${this.raiz}/almox_saldos/${id}`),
        ])
        if (item) this.itens.set(id, item)
        if (saldo) this.saldos.set(id, saldo)
        this.lidos.set(id, saldo ?? undefined)
      }),
    )
  }

  async nomeDoLocal(localId: string): Promise<string> {
    if (localId === localCentralDoAlmoxarifado.id) return localCentralDoAlmoxarifado.nome
    const local = await this.t.ler<LocalDoAlmoxarifado>(`${this.raiz}/almox_locais/${localId}`)
    if (!local) throw recusa('Este almoxarifado não está mais no cadastro.')
    return nomeDoAlmoxarifado(localId, [local])
  }

  async proximoNumero(letras: string): Promise<string> {
    const numero = await this.t.proximoNumero(`${this.raiz}/almox_numeros/${letras}`)
    // Number 42 becomes MAT-00042 with the letters MAT; one with more than five digits is kept
    // whole.
    return `${letras}-${String(numero).padStart(5, '0')}`
  }

  guardarSaldos(): void {
    for (const [id, saldo] of this.saldos)
      if (saldo !== this.lidos.get(id)) this.t.gravar(`${this.raiz}/almox_saldos/${id}`, semId(saldo))
  }
}

const semId = <T extends { id: string }>({ id: _, ...resto }: T): Omit<T, 'id'> => resto

/**
 * The request after its destination was checked. The presence of quando is what makes it late for
 * prepararDocumento.
 */
export interface DocumentoConferido extends Omit<DocumentoParaGravar, 'destino'> {
  destino: DestinoConferido | null
  fornecedorNome?: string | null
  /** Só do que esperou pela rede: a hora do aparelho, já aceita. */
  quando?: string
  /** O que se contou: também do tamanho que saiu da grade entretanto. */
  jaContado?: true
}

/** O que outra pessoa fez, e quem o lança não pôs. */
export type DeOutraPessoa = Pick<DocumentoDoAlmoxarifado, 'criadoPor' | 'enviadoPor' | 'lancadoPor'>

/** O custo da hora em que o material saiu: uma compra de depois já o mudou. */
async function custoNaHora({ t, raiz }: MesaDoEstoque, itemId: string, quando: string): Promise<number | null> {
  const depois = await t.buscar<MovimentoDoAlmoxarifado>(`${raiz}/almox_movimentos`, {
    filtros: [
      ['itemId', '==', itemId],
      ['quando', '>', quando],
    ],
    ordem: [['quando', 'asc']],
  })
  const compras = depois.filter(({ tipo, estorno }) => tipo === 'entrada' && !estorno)
  // Several entries may share the earliest instant, so they are put in order of entry and the
  // first is taken. With no entry the filter has nothing to go through, and compra is undefined.
  const [compra] = compras.filter(uma => uma.quando === compras[0]!.quando).toSorted(pelaOrdemEmQueEntraram)
  const documento = compra && (await t.ler<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos/${compra.documentoId}`))
  // That purchase recorded the average it found. If material left on the 3rd at 500 and a purchase
  // on the 5th raised the average to 600, its line still says 500, and 500 is returned; with no
  // later purchase, null.
  return documento?.linhas.find(linha => linha.itemId === itemId)?.custoMedioAnteriorCentavos ?? null
}

/**
 * O que esperou pela rede, ou se escreve de novo, entra como foi, com o custo de então. E sem o que uma contagem já acertou:
 * ela não achou o que ele tirou, e tirá-lo outra vez daria falta do que está na prateleira.
 */
async function comoFoi(mesa: MesaDoEstoque, documento: DocumentoDoAlmoxarifado): Promise<LinhaDoDocumento[]> {
  const { tipo } = documento
  const quando = quandoFoi(documento)
  const historia = await historiaDoQueSeContou(mesa, quando, documento.linhas)
  const linhas = comOsAcertosDoTardio(documento, historia)
  // An entry keeps the lines as corrected; the cost of the hour is looked up for the other types.
  if (tipo === 'entrada') return linhas
  return Promise.all(
    linhas.map(async linha => ({ ...linha, custoMedioCentavos: await custoNaHora(mesa, linha.itemId, quando) })),
  )
}

/** O documento numerado e completo, por escrever. */
export async function prepararDocumento(
  mesa: MesaDoEstoque,
  documentoId: string,
  pedido: DocumentoConferido & DeOutraPessoa,
): Promise<DocumentoDoAlmoxarifado> {
  const { ator, itens, saldos } = mesa
  const { assinatura, assinadoPeloRosto, linhas, destino, fornecedorNome = null, jaContado, ...campos } = pedido
  const tardio = !!pedido.quando
  await mesa.trazer(linhas.map(({ itemId }) => itemId))
  const quando = pedido.quando ?? mesa.quando
  // Late or already counted material is checked against items that went through
  // comTodosOsTamanhos. It is a function because it needs the items and balances just brought, and
  // builds the map when called.
  const comoEram = () => new Map(Array.from(itens, ([id, item]) => [id, comTodosOsTamanhos(item, saldos.get(id))]))
  recusarSe(
    problemaDoDocumento(
      { ...pedido, destino: destino?.destino ?? null },
      { itens: tardio || jaContado ? comoEram() : itens, saldos },
    ),
  )
  // What passes the check with a size now off the grade is not refused; it becomes a sentence in
  // paraConferir.
  const semGrade = linhas.filter(
    ({ itemId, tamanho }) => !tamanhoServe(itens.get(itemId)!, saldos.get(itemId), tamanho),
  )

  const cabecalho = { tipo: pedido.tipo, destino: destino?.destino }
  const linhasDoDia = (dia: Dia) =>
    linhas.map(linha => linhaDoDocumento(cabecalho, linha, naData(itens.get(linha.itemId)!, dia), dia))
  /** A pessoa pode ter mudado de posto desde então, e o posto, de cliente; ou é isso que se corrige. */
  const noDia = async (dia: Dia) => ({
    linhas: linhasDoDia(dia),
    destino: destino && (await destinoNoDia(mesa.contexto, destino.destino, dia)).destino,
  })
  const completas = linhasDoDia(quando.slice(0, 10))
  const proibida =
    destino?.freelancer && pedido.tipo === 'saida' && completas.find(({ natureza }) => natureza === 'pessoal')
  // On time, the delivery is refused. Late, the material has already changed hands, so the same
  // finding goes to paraConferir.
  if (proibida && !tardio)
    throw recusa(
      `${proibida.nome}: uniforme e EPI em nome de quem trabalha por diária criam prova de vínculo. Entregue ao posto.`,
    )
  const paraConferir = [
    ...(await entradasDaMesmaNota(mesa, pedido)),
    destino?.paraConferir,
    proibida && `${destino?.destino.nome} trabalha por diária: uniforme e EPI em nome dela criam prova de vínculo.`,
    ...semGrade.map(
      ({ itemId, tamanho }) =>
        `${itens.get(itemId)!.nome}: o tamanho ${tamanho || 'único'} já não está na grade do item.`,
    ),
  ].filter(frase => !!frase) as string[]
  // The order of the spread matters: a criadoPor sent in the request replaces the signed-in
  // person, while id, number, hour and names written below it replace whatever the request
  // brought.
  const documento: DocumentoDoAlmoxarifado = {
    criadoPor: { uid: ator.uid, nome: ator.nome },
    ...campos,
    id: documentoId,
    numero: await mesa.proximoNumero('MAT'),
    quando,
    localNome: await mesa.nomeDoLocal(pedido.localId),
    localDestinoNome: pedido.localDestinoId ? await mesa.nomeDoLocal(pedido.localDestinoId) : null,
    destino: destino?.destino ?? null,
    fornecedorNome,
    assinatura: assinatura
      ? {
          nome: assinatura.nome,
          documento: assinatura.documento,
          doDestinatario: destino?.destino.tipo === 'pessoa',
        }
      : null,
    ...(assinadoPeloRosto && pedido.confirmacaoFacial?.resultado === 'confere' && { assinadoPeloRosto }),
    linhas: completas,
    ...(paraConferir.length && { paraConferir }),
  }
  const doRefeito = await oQueRefaz(mesa, documento)
  const { refaz } = doRefeito
  // A document made now that redoes no other is ready here; the rest go on to be rebuilt as they
  // were.
  if (!tardio && !refaz) return { ...documento, ...doRefeito }
  // When it redoes another, the lines and destination are those of the day of the one redone, and
  // come last to replace today's. A merely late one already had its lines built for its own day.
  const comoEra = { ...documento, ...doRefeito, ...(refaz && (await noDia(diaEmQueFoi(refaz)))) }
  return { ...comoEra, linhas: await comoFoi(mesa, comoEra) }
}

/**
 * Prepares and writes in one go. The drawing is handed over separately because the prepared
 * document keeps just the signer's name and document. The balances are still to be saved by the
 * caller.
 */
export const lancarDocumento = async (
  mesa: MesaDoEstoque,
  documentoId: string,
  pedido: DocumentoConferido,
): Promise<DocumentoDoAlmoxarifado> =>
  escreverDocumento(mesa, await prepararDocumento(mesa, documentoId, pedido), pedido.assinatura?.dataUrl)

/** Lança no estoque o documento pronto, e escreve-o com os movimentos e o desenho da assinatura. */
export function escreverDocumento(
  mesa: MesaDoEstoque,
  pronto: DocumentoDoAlmoxarifado,
  desenho?: string,
): DocumentoDoAlmoxarifado {
  const { t, raiz, saldos } = mesa
  const { linhas, movimentos } = lancarNoEstoque(pronto, saldos)
  // The arrival hour is recorded if there is something to check and the document's hour is not the
  // mesa's; a late one with nothing to check does not get it.
  const chegouDepois = pronto.paraConferir && pronto.quando !== mesa.quando
  const documento = { ...pronto, linhas, ...(chegouDepois && { chegouEm: mesa.quando }) }
  criarNaMesa(mesa, 'almox_documentos', documento.id, semId(documento))
  for (const movimento of movimentos) t.criar(`${raiz}/almox_movimentos/${movimento.id}`, semId(movimento))
  // The drawing is stored apart, under the document's id and with its destination, so reading the
  // document does not bring the image along.
  if (desenho) t.criar(`${raiz}/almox_assinaturas/${documento.id}`, { dataUrl: desenho, destino: documento.destino })
  return documento
}
