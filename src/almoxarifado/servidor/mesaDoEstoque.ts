import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { horaAceita } from '@/data/offline/horaDoAparelho'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { ondeJaSeContou } from '../saldos/acertosDasContagens'
import { problemaDoDocumento } from '../saldos/conferirDocumento'
import { instanteDoNegocio } from '../saldos/instante'
import { lancarNoEstoque, type SaldosNaMesa } from '../saldos/lancarNoEstoque'
import { linhaDoDocumento } from '../saldos/linhaDoDocumento'
import { localCentralDoAlmoxarifado, nomeDoAlmoxarifado } from '../saldos/locais'
import { chaveDaLinha } from '../saldos/saldo'
import type {
  ContagemDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  DocumentoParaGravar,
  ItemDoAlmoxarifado,
  LinhaDoDocumento,
  LocalDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../tiposDoMaterial'
import type { DestinoConferido } from './destino'

/**
 * O estoque dentro de uma transação. Uma transação não vê o que já escreveu: os saldos ficam aqui, por quantos documentos
 * passarem, e vão todos para o banco em `guardarSaldos`.
 */
export class MesaDoEstoque {
  readonly itens = new Map<string, ItemDoAlmoxarifado>()
  readonly saldos: SaldosNaMesa = new Map()
  private readonly lidos = new Map<string, SaldoDoAlmoxarifado | undefined>()
  readonly raiz: string

  constructor(
    readonly t: Transacao,
    readonly contexto: Pick<Contexto, 'banco' | 'ator'>,
    readonly agora = new Date(),
  ) {
    this.raiz = `orgs/${contexto.ator.orgId}`
  }

  async trazer(itemIds: Iterable<string>): Promise<void> {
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
    return `${letras}-${String(numero).padStart(5, '0')}`
  }

  guardarSaldos(): void {
    for (const [id, saldo] of this.saldos)
      if (saldo !== this.lidos.get(id)) this.t.gravar(`${this.raiz}/almox_saldos/${id}`, semId(saldo))
  }
}

const semId = <T extends { id: string }>({ id: _, ...resto }: T): Omit<T, 'id'> => resto

export interface DocumentoConferido extends Omit<DocumentoParaGravar, 'destino'> {
  destino: DestinoConferido | null
  fornecedorNome?: string | null
}

/** As contagens concluídas desde um instante, sem as linhas cujo ajuste alguém estornou: essas não acertaram nada. */
export async function contagensDesde(
  { t, raiz }: MesaDoEstoque,
  quando: string,
  linhas: readonly Pick<LinhaDoDocumento, 'itemId' | 'tamanho'>[],
): Promise<ContagemDoAlmoxarifado[]> {
  const procuradas = new Set(linhas.map(chaveDaLinha))
  const contagens = await t.buscar<ContagemDoAlmoxarifado>(`${raiz}/almox_contagens`, {
    filtros: [['concluida.em', '>=', quando]],
    ordem: [['concluida.em', 'asc']],
  })
  return Promise.all(
    contagens.map(async contagem => {
      const daqui = contagem.linhas.filter(linha => procuradas.has(chaveDaLinha(linha)))
      const ajustadas = daqui.some(({ delta }) => delta) ? (contagem.ajustes ?? []) : []
      const ajustes = await Promise.all(
        ajustadas.map(({ id }) => t.ler<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos/${id}`)),
      )
      const desfeitas = new Set(
        ajustes.flatMap(ajuste => (ajuste?.estornadoPor ? ajuste.linhas.map(chaveDaLinha) : [])),
      )
      return { ...contagem, linhas: daqui.filter(linha => !desfeitas.has(chaveDaLinha(linha))) }
    }),
  )
}

/**
 * O documento que esperou pela rede pode ser de antes de uma contagem que já se concluiu: ela não achou o que ele tirou,
 * e acertou o saldo. Tirá-lo outra vez daria falta do que está na prateleira.
 */
async function comOQueJaSeContou(
  mesa: MesaDoEstoque,
  quando: string,
  linhas: readonly LinhaDoDocumento[],
): Promise<LinhaDoDocumento[]> {
  const contagens = await contagensDesde(mesa, quando, linhas)
  return linhas.map(linha => {
    const jaContadaEm = ondeJaSeContou(contagens, linha, quando)
    return jaContadaEm.length ? { ...linha, jaContadaEm } : linha
  })
}

/** Numera, escreve o documento e os movimentos dele e muda os saldos da mesa. */
export async function lancarDocumento(
  mesa: MesaDoEstoque,
  documentoId: string,
  pedido: DocumentoConferido,
): Promise<DocumentoDoAlmoxarifado> {
  const { t, raiz, contexto, agora, itens, saldos } = mesa
  const { ator } = contexto
  const { assinatura, assinadoPeloRosto, linhas, destino, fornecedorNome = null, ...campos } = pedido
  await mesa.trazer(linhas.map(({ itemId }) => itemId))
  recusarSe(problemaDoDocumento({ ...pedido, destino: destino?.destino ?? null }, { itens, saldos }))

  const quando = instanteDoNegocio(horaAceita(pedido.quando, agora))
  const completas = linhas.map(linha =>
    linhaDoDocumento(pedido.tipo, linha, itens.get(linha.itemId)!, quando.slice(0, 10)),
  )
  if (destino?.freelancer && pedido.tipo === 'saida') {
    const proibida = completas.find(({ natureza }) => natureza === 'pessoal')
    if (proibida)
      throw recusa(
        `${proibida.nome}: uniforme e EPI em nome de quem trabalha por diária criam prova de vínculo. Entregue ao posto.`,
      )
  }
  const documento: DocumentoDoAlmoxarifado = {
    ...campos,
    id: documentoId,
    numero: await mesa.proximoNumero('MAT'),
    quando,
    localNome: await mesa.nomeDoLocal(pedido.localId),
    localDestinoNome: pedido.localDestinoId ? await mesa.nomeDoLocal(pedido.localDestinoId) : null,
    destino: destino?.destino ?? null,
    fornecedorNome,
    criadoPor: { uid: ator.uid, nome: ator.nome },
    assinatura: assinatura
      ? {
          nome: assinatura.nome,
          documento: assinatura.documento,
          doDestinatario: destino?.destino.tipo === 'pessoa',
        }
      : null,
    ...(assinadoPeloRosto && pedido.confirmacaoFacial?.resultado === 'confere' && { assinadoPeloRosto }),
    linhas: pedido.quando ? await comOQueJaSeContou(mesa, quando, completas) : completas,
  }
  const gravado = escreverDocumento(mesa, documento)
  if (assinatura)
    t.criar(`${raiz}/almox_assinaturas/${documentoId}`, { dataUrl: assinatura.dataUrl, destino: documento.destino })
  return gravado
}

/** O documento já pronto: só lança no estoque e escreve. */
export function escreverDocumento(mesa: MesaDoEstoque, pronto: DocumentoDoAlmoxarifado): DocumentoDoAlmoxarifado {
  const { t, raiz, contexto, saldos } = mesa
  const { linhas, movimentos } = lancarNoEstoque(pronto, saldos)
  const documento = { ...pronto, linhas }
  t.criar(`${raiz}/almox_documentos/${documento.id}`, semId(documento))
  for (const movimento of movimentos) t.criar(`${raiz}/almox_movimentos/${movimento.id}`, semId(movimento))
  anotarNaTrilha(t, contexto.ator, 'criacao', 'almox_documentos', documento.id, null, semId(documento))
  return documento
}
