import { noServidor } from '@nuvem/cliente/funcoes'
import { costurarPapeis } from '@/data/papel/documentoLayout'
import { comImagensCurtas } from '@/data/papel/imagens'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCnpj } from '@/data/texto/documento'
import { registrarNaTrilha } from '@/data/trilha/registrar'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { insistir, semResposta } from '../../insistir'
import type { ModeloDeDocumento } from '../modelo'
import { papelDoDocumento } from '../papel/papelDoDocumento'
import { type DocumentoEmitido, documentoDoPedido, type PedidoDeEmissao, valoresUsados } from './documentoEmitido'

const documentoEmitir = noServidor<typeof import('./servidor/documentoEmitir.funcao')>('documentoEmitir')

export interface ItemDaEmissao {
  /** A mesma enquanto não se sabe se o documento saiu: repetida, não gasta outro número. */
  chave: string
  pedido: PedidoDeEmissao
}

async function numerarDocumentoEmitido(
  modelo: ModeloDeDocumento,
  { chave, pedido }: ItemDaEmissao,
  emitidoPor: DocumentoEmitido['emitidoPor'],
): Promise<DocumentoEmitido> {
  const enxuto = { ...pedido, valores: valoresUsados(modelo, pedido.valores) }
  const { id, ...emissao } = await insistir(() => documentoEmitir({ chave, ...enxuto }))
  const documento = { id, ...documentoDoPedido(modelo, pedido, { ...emissao, emitidoPor }) }
  registrarNaTrilha({
    acao: 'criacao',
    colecao: 'documentos_emitidos',
    docId: id,
    antes: null,
    depois: {
      numero: documento.numero,
      modelo: documento.modeloNome,
      alvo: pedido.alvo.nome,
      lacunas: documento.lacunas,
    },
  })
  return documento
}

function fraseDaFalha(erro: unknown): string {
  if (classeDoErro(erro) === 'already-exists')
    return 'este documento já tinha saído, com o que estava escrito antes. Confira-o na lista dos emitidos.'
  if (semResposta(erro))
    return 'a resposta do servidor não chegou, e o documento pode ter saído. Emita de novo sem mudar nada: se ele já existe, é o mesmo que abre.'
  return mensagemDeErro(erro)
}

export interface ResultadoDaEmissao {
  emitidos: DocumentoEmitido[]
  /** O que fez parar: os que viriam depois nem se tentaram. */
  falha: string | null
  /** A resposta do que parou perdeu-se: só repetido com a mesma chave é que não sai duas vezes. */
  podeTerSaido: boolean
}

/** Um de cada vez, na ordem da lista: os números de uma leva se seguem. */
export async function emitirDocumentos(
  modelo: ModeloDeDocumento,
  itens: readonly ItemDaEmissao[],
  emitidoPor: DocumentoEmitido['emitidoPor'],
  aoAndar: (lugar: number) => void = () => {},
): Promise<ResultadoDaEmissao> {
  const emitidos: DocumentoEmitido[] = []
  for (const item of itens) {
    aoAndar(emitidos.length + 1)
    try {
      emitidos.push(await numerarDocumentoEmitido(modelo, item, emitidoPor))
    } catch (erro) {
      return { emitidos, falha: fraseDaFalha(erro), podeTerSaido: semResposta(erro) }
    }
  }
  return { emitidos, falha: null, podeTerSaido: false }
}

/** O que se diz no fim, com o que deu errado. */
export function fraseDaEmissao(
  emitidos: readonly Pick<DocumentoEmitido, 'numero'>[],
  problemaNoPapel: string | null,
  falha: string | null,
): string {
  const primeiro = emitidos[0]?.numero
  const ultimo = emitidos.at(-1)?.numero
  const feito =
    emitidos.length === 1
      ? `Documento nº ${primeiro} emitido.`
      : `${emitidos.length} documentos emitidos, do nº ${primeiro} ao ${ultimo}.`
  return [feito, problemaNoPapel, falha && `Os outros não saíram: ${falha}`].filter(Boolean).join(' ')
}

/** O logo e as cores são os de agora; o nome e o CNPJ, os de quem o emitiu. */
const marcaDoDia = ({ empresa }: DocumentoEmitido, marca: MarcaDoPapel): MarcaDoPapel =>
  empresa
    ? { ...marca, empresa: empresa.nome, sublinha: empresa.cnpj ? `CNPJ ${formatarCnpj(empresa.cnpj)}` : null }
    : marca

/** Os documentos como saíram, um depois do outro, para uma impressão só. */
export const papelDosEmitidos = (
  documentos: readonly DocumentoEmitido[],
  marcaDe: (documento: DocumentoEmitido) => MarcaDoPapel,
): string =>
  costurarPapeis(
    documentos.map(documento =>
      comImagensCurtas(
        papelDoDocumento({
          modelo: documento,
          valores: documento.valores ?? {},
          vazio: 'linha',
          marca: marcaDoDia(documento, marcaDe(documento)),
          numero: documento.numero,
          emitidoEm: documento.emitidoEmISO,
        }),
      ),
    ),
  )
