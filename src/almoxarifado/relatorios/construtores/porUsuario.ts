/*
 * Shows who posted the documents of a period, as one row per author or one row per document,
 * depending on visao. porUsuario filters and searches once, then hands the same list to porPessoa
 * or umPorLinha, which supply rows and columns. It lays its own summary, notes and empty message
 * over theirs, so both views share them. Throughout, a reversal counts as a kind of its own,
 * 'estorno', whatever its tipo says.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { dataHoraDoAlmox, dinheiroDoAlmox } from '../../itens/textosDoItem'
import { valorDoDocumento } from '../../movimentar/valorDoDocumento'
import { documentoVale } from '../../saldos/documentosQueValem'
import { formatarQuantidade } from '../../saldos/quantidades'
import { contraparteDoDocumento } from '../../saldos/textosDoDocumento'
import { rotuloDoTipo, TIPOS_DE_MOVIMENTO } from '../../saldos/vocabulario'
import type { DocumentoDoAlmoxarifado, TipoDeMovimentoDoAlmoxarifado } from '../../tiposDoMaterial'
import { colunaComApoio, colunaDeDinheiro, colunaDeQuantidade } from '../colunas'
import type { ColunaDoRelatorio, DadosDosRelatorios, RecorteDoRelatorio, ResultadoDoRelatorio } from '../modelo'
import { conta, procurar } from './comum'

type Especie = TipoDeMovimentoDoAlmoxarifado | 'estorno'

/**
 * Key order matters: ESPECIES takes it over, and with it the order of the exported options and of
 * the columns per kind. The Record type makes a new movement type fail to compile until it has a
 * plural here.
 */
const NO_PLURAL: Readonly<Record<Especie, string>> = {
  entrada: 'Entradas',
  saida: 'Saídas',
  devolucao: 'Devoluções',
  transferencia: 'Transferências',
  ajuste: 'Ajustes',
  perda: 'Perdas',
  estorno: 'Estornos',
}
const ESPECIES = Object.keys(NO_PLURAL) as Especie[]

const especieDe = ({ tipo, estornaDocumentoId }: DocumentoDoAlmoxarifado): Especie =>
  estornaDocumentoId ? 'estorno' : tipo

/**
 * 'estorno' is handled first because it is added to the movement types only in this module.
 * Object.hasOwn ignores inherited names such as 'toString', and an unknown value comes back
 * unchanged instead of failing.
 */
export const rotuloDaEspecie = (especie: string): string =>
  especie === 'estorno' ? 'Estorno' : Object.hasOwn(TIPOS_DE_MOVIMENTO, especie) ? rotuloDoTipo(especie) : especie

export const ESPECIES_DE_DOCUMENTO = ESPECIES.map(id => ({ id, nome: rotuloDaEspecie(id) }))

const SEM_AUTOR = 'Sem autor'
/**
 * Documents without an author share the key '', so they form one row and count as one user. In the
 * usuario filter, '' means that no user was chosen.
 */
const autorDe = ({ criadoPor }: DocumentoDoAlmoxarifado): string => criadoPor?.uid ?? ''

/** O que se estornou não se moveu. */
const valorMovimentado = (documentos: readonly DocumentoDoAlmoxarifado[]): number =>
  documentos.filter(documentoVale).reduce((soma, documento) => soma + valorDoDocumento(documento), 0)

interface LinhaDoUsuario {
  uid: string
  nome: string
  /**
   * Holds only the kinds this person has posted, so readers must treat a missing one as 0.
   */
  porEspecie: Readonly<Partial<Record<Especie, number>>>
  total: number
  ultimo: string
}

function porPessoa(documentos: readonly DocumentoDoAlmoxarifado[]): ResultadoDoRelatorio<LinhaDoUsuario> {
  // The non-null marks below rely on no group being empty. The name comes from the group's first
  // document, and rows run from most documents to fewest, with ties in name order.
  const linhas = Array.from(agruparPor(documentos, autorDe), ([uid, dele]): LinhaDoUsuario => {
    const porEspecie: Partial<Record<Especie, number>> = {}
    for (const documento of dele) porEspecie[especieDe(documento)] = (porEspecie[especieDe(documento)] ?? 0) + 1
    // sort() without a comparator orders as text, so the last entry is the newest only while
    // quando is written year first. map has already made a new array, so dele keeps its order.
    const ultimo = dele
      .map(({ quando }) => quando)
      .sort()
      .at(-1)!
    return { uid, nome: dele[0]!.criadoPor?.nome || SEM_AUTOR, porEspecie, total: dele.length, ultimo }
  }).sort((a, b) => b.total - a.total || compararTexto(a.nome, b.nome))
  // A kind that no row has used gets no column.
  const usadas = ESPECIES.filter(especie => linhas.some(({ porEspecie }) => porEspecie[especie]))
  return {
    linhas,
    colunas: [
      { id: 'usuario', titulo: 'Lançado por', texto: ({ nome }) => nome, larguraNoPapel: '28%' },
      ...usadas.map(especie =>
        colunaDeQuantidade<LinhaDoUsuario>(especie, NO_PLURAL[especie], {
          valor: ({ porEspecie }) => porEspecie[especie] ?? 0,
          total: formatarQuantidade(linhas.reduce((soma, { porEspecie }) => soma + (porEspecie[especie] ?? 0), 0)),
        }),
      ),
      colunaDeQuantidade('total', 'Documentos', {
        valor: ({ total }) => total,
        total: formatarQuantidade(documentos.length),
      }),
      { id: 'ultimo', titulo: 'Último lançamento', texto: ({ ultimo }) => dataHoraDoAlmox(ultimo) },
    ],
    chave: ({ uid }) => uid,
    resumo: [],
    notas: [],
    vazio: '',
  }
}

const umPorLinha = (
  documentos: readonly DocumentoDoAlmoxarifado[],
  veValores: boolean,
): ResultadoDoRelatorio<DocumentoDoAlmoxarifado> => {
  // The total of the value column skips documents that documentoVale rejects, although their rows
  // still show a value. With rows of 100, 50 and 50 and the last two rejected, the total is 100,
  // not 200.
  const colunas: (ColunaDoRelatorio<DocumentoDoAlmoxarifado> | false)[] = [
    { id: 'numero', titulo: 'Documento', texto: ({ numero }) => numero },
    { id: 'quando', titulo: 'Quando', texto: ({ quando }) => dataHoraDoAlmox(quando) },
    { id: 'tipo', titulo: 'Tipo', texto: documento => rotuloDaEspecie(especieDe(documento)) },
    { id: 'usuario', titulo: 'Lançado por', texto: ({ criadoPor }) => criadoPor?.nome || SEM_AUTOR },
    colunaComApoio(
      'quem',
      'Com quem',
      documento => contraparteDoDocumento(documento).nome,
      documento => contraparteDoDocumento(documento).apoio,
    ),
    colunaDeQuantidade('itens', 'Itens', { valor: ({ linhas }) => linhas.length }),
    { id: 'situacao', titulo: 'Situação', texto: ({ estornadoPor }) => (estornadoPor ? 'Estornado' : 'Vale') },
    veValores && colunaDeDinheiro('valor', 'Valor', valorDoDocumento, valorMovimentado(documentos)),
  ]
  return {
    linhas: documentos,
    colunas: colunas.filter(coluna => coluna !== false),
    chave: ({ id }) => id,
    tomDaLinha: documento => (especieDe(documento) === 'estorno' ? 'atencao' : 'neutro'),
    resumo: [],
    notas: [],
    vazio: '',
  }
}

export function porUsuario(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio {
  const { localId, usuario, tipoDoc, busca, visao } = recorte
  const documentos = procurar(
    dados.documentosDoPeriodo.filter(
      documento =>
        (!localId || documento.localId === localId) &&
        (!usuario || autorDe(documento) === usuario) &&
        (!tipoDoc || especieDe(documento) === tipoDoc),
    ),
    busca,
    ({ numero }) => numero,
    documento => `${documento.criadoPor?.nome ?? ''} ${contraparteDoDocumento(documento).nome}`,
  )
  const estornos = documentos.filter(documento => especieDe(documento) === 'estorno').length
  // The spread must come first: both builders return empty resumo, notas and vazio, and the fields
  // after it replace them. In the opposite order those blanks would win.
  return {
    ...(visao === 'documentos'
      ? (umPorLinha(documentos, dados.veValores) as ResultadoDoRelatorio)
      : (porPessoa(documentos) as ResultadoDoRelatorio)),
    resumo: [
      { rotulo: 'Usuários', valor: formatarQuantidade(new Set(documentos.map(autorDe)).size) },
      { rotulo: 'Documentos', valor: formatarQuantidade(documentos.length) },
      { rotulo: 'Estornos', valor: formatarQuantidade(estornos), tom: estornos ? 'atencao' : 'neutro' },
      ...(dados.veValores
        ? [{ rotulo: 'Valor movimentado', valor: dinheiroDoAlmox(valorMovimentado(documentos)) }]
        : []),
    ],
    notas: [
      'Cada documento conta para quem o lançou, no dia em que o material mudou de mãos.',
      ...(estornos
        ? [
            `${conta(estornos, 'documento desfaz outro', 'documentos desfazem outros')}: o estornado e o estorno aparecem.`,
          ]
        : []),
    ],
    vazio: 'Nenhum documento no período e no recorte escolhidos.',
  }
}
