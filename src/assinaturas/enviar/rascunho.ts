import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { prazoDoDocumento } from '../ajustes/config'
import { chaveDoPosicionamento } from '../campos/posicionarCampos'
import { MAXIMO_DO_TITULO } from '../envelope/constantes'
import { celularNormalizado } from '../envelope/contatos'
import type { RascunhoDoEnvelope } from '../envelope/pedido'
import { pedidoDoEnvelope } from '../envelope/pedido'
import { contaComoSignatario, nomeDe } from '../envelope/situacao'
import type { AssinaturasConfig, PessoaDoEnvio } from '../tipos'
import type { Capacidades } from './pessoaDoEnvio'
import { problemasDasPessoas, problemasDoDocumento, validarRascunho } from './validarRascunho'

export interface ArquivoDoRascunho {
  id: string
  nome: string
  caminho: string
  /** 0 até se ler um arquivo que já estava guardado. */
  paginas: number
  bytes: Uint8Array | null
  tamanho: number
  jaAssinado?: boolean
  estado: 'enviando' | 'pronto' | 'erro'
  erro: string | null
  origem: 'upload' | 'modelo-texto' | 'modelo-pdf' | 'duplicado'
}

/** O envio enquanto se monta, com os arquivos como a tela os conhece. */
export interface RascunhoDoEnvio extends Omit<RascunhoDoEnvelope, 'arquivos'> {
  arquivos: ArquivoDoRascunho[]
  /** Os PDFs que alguém escolheu, com os campos deles, enquanto o documento é um modelo de texto. */
  deLado?: Pick<RascunhoDoEnvio, 'arquivos' | 'campos'>
}

export const PASSOS = ['Documento', 'Quem recebe', 'Campos', 'Revisar e enviar'] as const
export const PASSO = { documento: 0, pessoas: 1, campos: 2, revisao: 3 } as const

export function rascunhoNovo(config: AssinaturasConfig): RascunhoDoEnvio {
  const { lembretePadrao, lembreteACadaDiasPadrao, ordemPadrao, mensagemPadrao } = config
  return {
    titulo: '',
    pasta: '',
    etiquetas: [],
    modo: 'assinatura',
    tipoDocumento: null,
    ordem: ordemPadrao,
    mensagem: mensagemPadrao,
    prazoDias: prazoDoDocumento(config, { modo: 'assinatura' }),
    // Sem lembrete por dia, vale o de tantos em tantos dias.
    ...(lembretePadrao.vezesPorDia && { lembrete: { ...lembretePadrao } }),
    lembreteACadaDias: lembreteACadaDiasPadrao,
    arquivos: [],
    pessoas: [],
    campos: [],
  }
}

export const participantesDo = ({ pessoas }: Pick<RascunhoDoEnvio, 'pessoas'>): PessoaDoEnvio[] =>
  pessoas.filter(contaComoSignatario)

/** "contrato_de-trabalho.pdf" dá "contrato de-trabalho". */
export const tituloDoArquivo = (nome: string): string =>
  nome
    .replace(/\.pdf$/i, '')
    .replace(/[_\s]+/g, ' ')
    .trim()
    .slice(0, MAXIMO_DO_TITULO)

const problemaDoEnvioDoArquivo = ({ nome, estado }: ArquivoDoRascunho): string[] => {
  if (estado === 'enviando') return [`"${nome}" ainda está subindo.`]
  return estado === 'erro' ? [`"${nome}" não subiu — tente de novo ou tire-o da lista.`] : []
}

/** O que se digitou e o pedido deixaria cair em silêncio. */
const problemasDoQueSeDigitou = ({ pessoas }: RascunhoDoEnvio): string[] =>
  pessoas.flatMap(pessoa => {
    const { cpf, email, celular } = pessoa
    const ditos = [
      email.trim() && !emailValido(email.trim()) && 'o e-mail não está completo.',
      celular.trim() && !celularNormalizado(celular) && 'o celular não está completo.',
      cpf.trim() && !cpfValido(cpf) && 'o CPF não confere.',
    ]
    return ditos.flatMap(dito => (dito ? [`${nomeDe(pessoa)}: ${dito}`] : []))
  })

/** O que falta em cada passo para se seguir adiante; com um modelo de texto, o arquivo vem depois das pessoas. */
export function problemasDoPasso(
  rascunho: RascunhoDoEnvio,
  passo: number,
  capacidades: Capacidades,
  arquivoVemDepois = false,
): string[] {
  const pedido = pedidoDoEnvelope(rascunho)
  if (passo === PASSO.documento) {
    const documentos =
      arquivoVemDepois && !pedido.documentos.length ? [{ rascunhoCaminho: '', nome: '' }] : pedido.documentos
    return [...problemasDoDocumento({ ...pedido, documentos }), ...rascunho.arquivos.flatMap(problemaDoEnvioDoArquivo)]
  }
  if (passo === PASSO.pessoas)
    return [...problemasDoQueSeDigitou(rascunho), ...problemasDasPessoas(pedido, capacidades)]
  return []
}

/** O que impede o envio: o que o servidor recusaria, e o que só a tela sabe. */
export const problemasDoEnvio = (rascunho: RascunhoDoEnvio, capacidades: Capacidades): string[] => [
  ...new Set([
    ...validarRascunho(pedidoDoEnvelope(rascunho), capacidades),
    ...rascunho.arquivos.flatMap(problemaDoEnvioDoArquivo),
    ...problemasDoQueSeDigitou(rascunho),
  ]),
]

export const chaveDoArquivo = ({ id, bytes }: ArquivoDoRascunho, rascunho: RascunhoDoEnvio): string =>
  chaveDoPosicionamento(id, bytes?.byteLength ?? 0, participantesDo(rascunho))

/** Os arquivos em que ninguém pôs campos, e em que ainda não se procurou o lugar das pessoas de agora. */
export const arquivosPorPosicionar = (
  rascunho: RascunhoDoEnvio,
  posicionados: ReadonlySet<string>,
): ArquivoDoRascunho[] =>
  participantesDo(rascunho).length
    ? rascunho.arquivos.filter(
        arquivo =>
          arquivo.bytes &&
          arquivo.estado === 'pronto' &&
          !rascunho.campos.some(({ documentoId }) => documentoId === arquivo.id) &&
          !posicionados.has(chaveDoArquivo(arquivo, rascunho)),
      )
    : []
