import { ehDiaIso } from '@/data/calendario/dias'
import { comPontoFinal, soDigitos } from '@/data/texto/basico'
import type { PedidoDeResposta, VistaDeQuemAssina } from '../contratos'
import { MOTIVO } from '../envelope/constantes'
import { ROTULOS_DAS_EVIDENCIAS } from '../envelope/provas'
import type { CampoDeAssinatura, RespostaDoSignatario, TipoDeEvidencia } from '../tipos'
import { falta, type Preenchimento } from './preenchimento'

type ComHash = Pick<VistaDeQuemAssina['envelope']['documentos'][number], 'id' | 'hashOriginal'>

/** O motivo da lista que abre o texto livre; é sempre o último. */
export const OUTRO_MOTIVO = 'Outro'
export const LETRAS_DO_MOTIVO = { minimo: 3, maximo: MOTIVO.maximo }
export const MAXIMO_DO_TEXTO = 200

const PEDEM_DESCRICAO: ReadonlySet<RespostaDoSignatario> = new Set(['nao-concordo', 'concordo-com-ressalvas'])
export const pedeDescricao = (resposta: RespostaDoSignatario): boolean => PEDEM_DESCRICAO.has(resposta)

export const temLetrasDeMotivo = (texto: string): boolean => texto.trim().length >= LETRAS_DO_MOTIVO.minimo

/** O anexo, pelas palavras de quem o pediu. */
export const faltaEnviar = (tipo: TipoDeEvidencia, anexoPedido = ''): string =>
  comPontoFinal(`Falta enviar: ${(tipo === 'anexo' && anexoPedido) || ROTULOS_DAS_EVIDENCIAS[tipo].toLowerCase()}`)

const NAO_CONFERE =
  'O arquivo que chegou ao seu celular não confere com o que foi enviado. Feche esta página e abra o link de novo.'

/** `calculados`: a impressão digital que este aparelho tirou de cada arquivo. */
function conferirHashes(
  documentos: readonly ComHash[],
  calculados: Readonly<Record<string, string | undefined>>,
): { hashes: string[]; problema: string | null } {
  const hashes: string[] = []
  for (const { id, hashOriginal } of documentos) {
    const calculado = calculados[id]?.toLowerCase()
    if (calculado && calculado !== hashOriginal.toLowerCase()) return { hashes: [], problema: NAO_CONFERE }
    hashes.push(calculado ?? hashOriginal)
  }
  return { hashes, problema: null }
}

export interface EntradaDaResposta {
  sessao: string
  resposta: RespostaDoSignatario | null
  respostasPossiveis: readonly RespostaDoSignatario[]
  motivo: string
  motivosDaLista: readonly string[]
  motivoDaLista: string
  documentos: readonly ComHash[]
  hashesCalculados: Readonly<Record<string, string | undefined>>
  documentosAbertos: boolean
  diasMarcados: readonly string[]
  leu: boolean
  aceitou: boolean
  preenchimento: Preenchimento
  campos: readonly CampoDeAssinatura[]
  pedeCpf: boolean
  cpfDigitado: string
  paginasVistas: number
  segundos: number
}

function faltasDaRecusa({ motivo, motivosDaLista, motivoDaLista }: EntradaDaResposta): string | false {
  const semLetras = !temLetrasDeMotivo(motivo) && 'Escreva o motivo da recusa.'
  if (!motivosDaLista.length) return semLetras
  if (!motivoDaLista) return 'Escolha o motivo da recusa.'
  if (!motivosDaLista.includes(motivoDaLista)) return 'Escolha um motivo da lista.'
  return motivoDaLista === OUTRO_MOTIVO && semLetras
}

function camposQueFaltam({ campos, documentos, preenchimento }: EntradaDaResposta): string | false {
  const destes = new Set(documentos.map(({ id }) => id))
  const n = campos.filter(
    campo => campo.tipo !== 'assinatura' && destes.has(campo.documentoId) && falta(campo, preenchimento),
  ).length
  return n > 0 && `Preencha ${n === 1 ? 'o campo' : `os ${n} campos`} que faltam no documento.`
}

const inteiro = (n: number): number => (Number.isFinite(n) ? Math.max(0, Math.round(n)) : 0)

function textosEscritos({ campos, preenchimento }: EntradaDaResposta): Record<string, string> {
  const escritos = campos.flatMap(({ id, tipo }) => {
    const texto = tipo === 'texto' && preenchimento.textos[id]?.trim().slice(0, MAXIMO_DO_TEXTO)
    return texto ? [[id, texto] as const] : []
  })
  return Object.fromEntries(escritos)
}

/** A resposta pronta para ir, ou o que falta nela. A página e o servidor perguntam o mesmo. */
export function montarResposta(entrada: EntradaDaResposta): {
  pedido: ({ acao: 'responder' } & PedidoDeResposta) | null
  faltas: string[]
} {
  const { resposta, documentos, preenchimento, pedeCpf, motivosDaLista } = entrada
  const motivo = entrada.motivo.trim()
  const recusa = resposta === 'recusou'
  const cpf = soDigitos(entrada.cpfDigitado)
  const { hashes, problema } = conferirHashes(documentos, entrada.hashesCalculados)
  const paraAssinar: (string | false | null)[] = [
    !entrada.documentosAbertos && 'Espere o documento terminar de abrir.',
    problema,
    !entrada.leu && 'Marque a caixa de leitura.',
    !entrada.aceitou && 'Marque a caixa de concordância com a assinatura eletrônica.',
    !preenchimento.assinatura && 'Faça a sua assinatura (desenhe ou digite o nome).',
    camposQueFaltam(entrada),
    pedeCpf && cpf.length !== 11 && 'Digite o seu CPF completo.',
  ]
  const faltas = [
    !resposta && 'Escolha a sua resposta.',
    !!resposta && !entrada.respostasPossiveis.includes(resposta) && 'Esta resposta não está disponível para você.',
    motivo.length > LETRAS_DO_MOTIVO.maximo && `O texto passou de ${LETRAS_DO_MOTIVO.maximo} letras.`,
    recusa && faltasDaRecusa(entrada),
    !!resposta && pedeDescricao(resposta) && !temLetrasDeMotivo(motivo) && 'Descreva o que está errado.',
    ...(recusa ? [] : paraAssinar),
  ].filter(frase => typeof frase === 'string')
  if (!resposta || faltas.length) return { pedido: null, faltas }

  const comRessalvas = resposta === 'concordo-com-ressalvas'
  return {
    faltas,
    pedido: {
      acao: 'responder',
      sessao: entrada.sessao,
      resposta,
      hashesVistos: problema ? documentos.map(({ hashOriginal }) => hashOriginal) : hashes,
      leuODocumento: entrada.leu,
      aceitouOsTermos: entrada.aceitou,
      assinatura: recusa ? null : preenchimento.assinatura,
      rubrica: recusa ? null : preenchimento.rubrica,
      textos: recusa ? {} : textosEscritos(entrada),
      cpfDigitado: pedeCpf && !recusa ? cpf : null,
      motivo: motivo || null,
      ...(recusa && motivosDaLista.length > 0 && { motivoDaLista: entrada.motivoDaLista }),
      diasMarcados: comRessalvas ? [...new Set(entrada.diasMarcados)].filter(ehDiaIso).sort() : [],
      geo: null,
      paginasVistas: inteiro(entrada.paginasVistas),
      segundos: inteiro(entrada.segundos),
    },
  }
}
