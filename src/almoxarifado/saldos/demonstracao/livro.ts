/*
 * Keeps the example warehouse's book in memory: balances, documents, movements and signatures.
 * lancar completes a short entry into a document and estornar copies an earlier one as its
 * reversal; both go through escrever, which applies the document to the shared balances and stores
 * the result. Calls must therefore come in the order the stock should move, whatever dates they
 * carry.
 */
import type { Dia } from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import type { QuemEntra } from '@/data/demonstracao/quemEntra'
import type {
  DesenhoDaAssinatura,
  DestinoDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  LinhaParaGravar,
  LocalDoAlmoxarifado,
  MovimentoDoAlmoxarifado,
} from '../../tiposDoMaterial'
import { instanteDoNegocio } from '../instante'
import { lancarNoEstoque, type SaldosNaMesa } from '../lancarNoEstoque'
import { linhaDoDocumento } from '../linhaDoDocumento'
import { localCentralDoAlmoxarifado, nomeDoAlmoxarifado } from '../locais'

const RUBRICA = `data:image/svg+xml;base64,${btoa(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 100"><path d="M15 62c30-60 46-20 34 4s18 22 44-16 26 30 52 8 30-34 58-6 40 14 82-12" fill="none" stroke="#0f172a" stroke-width="3"/></svg>',
)}`

/**
 * Counts minutes from 8 o'clock of that day in the business time zone: 150 gives 10:30.
 */
export const naHora = (dia: Dia, minutos = 0): string => {
  const [ano, mes, doMes] = dia.split('-').map(Number) as [number, number, number]
  return instanteDoNegocio(+instanteNoFuso(ano, mes, doMes, 8) + minutos * 60_000)
}

type Campos =
  'localDestinoId' | 'motivo' | 'observacao' | 'fornecedorId' | 'fornecedorNome' | 'notaFiscal' | 'requisicaoId'

interface Lancamento extends Pick<DocumentoDoAlmoxarifado, 'tipo'>, Partial<Pick<DocumentoDoAlmoxarifado, Campos>> {
  dia: Dia
  minutos?: number
  localId?: string
  destino?: DestinoDoAlmoxarifado
  assinada?: boolean
  por: QuemEntra
  linhas: LinhaParaGravar[]
}

/** O livro do almoxarifado de exemplo: cada documento passa pela mesma conta que o servidor faz. */
export class Livro {
  readonly saldos: SaldosNaMesa = new Map()
  readonly documentos: DocumentoDoAlmoxarifado[] = []
  readonly movimentos: MovimentoDoAlmoxarifado[] = []
  readonly assinaturas: (DesenhoDaAssinatura & Pick<DocumentoDoAlmoxarifado, 'destino'>)[] = []

  constructor(
    private readonly itens: ReadonlyMap<string, ItemDoAlmoxarifado>,
    private readonly locais: readonly LocalDoAlmoxarifado[],
  ) {}

  private escrever(pronto: DocumentoDoAlmoxarifado): DocumentoDoAlmoxarifado {
    // Updates this.saldos in place; the lines it returns replace those passed in, so the stored
    // document carries them.
    const { linhas, movimentos } = lancarNoEstoque(pronto, this.saldos)
    const documento = { ...pronto, linhas }
    this.documentos.push(documento)
    this.movimentos.push(...movimentos)
    return documento
  }

  private proximo() {
    // Taken from how many documents are stored, so each one must be pushed before the next number
    // is asked for, and none removed.
    const numero = String(this.documentos.length + 1).padStart(5, '0')
    return { id: `documento-${numero}`, chaveIdempotencia: `documento-${numero}`, numero: `MAT-${numero}` }
  }

  lancar(lancamento: Lancamento): DocumentoDoAlmoxarifado {
    const {
      dia,
      minutos,
      por,
      assinada,
      linhas,
      localId = localCentralDoAlmoxarifado.id,
      destino,
      ...campos
    } = lancamento
    const { localDestinoId = null } = campos
    // campos comes after the nulls, so a reason or note that was given wins over them. Each itemId
    // must be in itens.
    const documento = this.escrever({
      ...this.proximo(),
      motivo: null,
      observacao: null,
      ...campos,
      quando: naHora(dia, minutos),
      localId,
      localNome: nomeDoAlmoxarifado(localId, this.locais),
      localDestinoId,
      localDestinoNome: localDestinoId && nomeDoAlmoxarifado(localDestinoId, this.locais),
      destino: destino ?? null,
      criadoPor: { uid: por.uid, nome: por.nome },
      assinatura: assinada ? { nome: destino?.nome ?? '', documento: null, doDestinatario: true } : null,
      linhas: linhas.map(linha =>
        linhaDoDocumento({ tipo: campos.tipo, destino }, linha, this.itens.get(linha.itemId)!, dia),
      ),
    })
    // The drawing is kept apart under the document's id; the document itself says only who signed.
    if (assinada) this.assinaturas.push({ id: documento.id, dataUrl: RUBRICA, destino: documento.destino })
    return documento
  }

  estornar(original: DocumentoDoAlmoxarifado, dia: Dia, por: QuemEntra, observacao: string): void {
    // The copy drops the signature and then takes a new id and number, while type, lines and
    // destination stay those of the original.
    const { assinatura: _, ...campos } = original
    const estorno = this.escrever({
      ...campos,
      ...this.proximo(),
      quando: naHora(dia, 30),
      observacao,
      criadoPor: { uid: por.uid, nome: por.nome },
      estornaDocumentoId: original.id,
    })
    // Changes the object passed in, so it must be the one held in documentos for the stored record
    // to show the reversal.
    original.estornadoPor = estorno.id
  }
}
