/*
 * Turns an envelope and the proofs stored for its signers into the text blocks of the closing
 * report, and writes the short reason that goes into the seal. registroDeAssinaturas lays out the
 * whole report and calls daPessoa for the participants, which in turn ends with the mark chosen by
 * comoAssinou. Nothing here reads files or draws: a drawn signature travels as its path, and the
 * bytes are looked up later. Rows without text are left out instead of printed blank.
 */
import { nomeDoRelogio } from '@/data/calendario/fuso'
import { diaBr, horaComSegundos } from '@/data/calendario/textos'
import type { Bloco, Folhas } from '@/data/pdf/servidor/escreverFolhas'
import { comInicialMaiuscula, pluralizar, soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { ROTULOS_DOS_CANAIS } from '../../envelope/constantes'
import { nomeDoNavegador } from '../../envelope/historico'
import { ROTULOS_DAS_EVIDENCIAS } from '../../envelope/provas'
import {
  assinaPelaEmpresa,
  codigoParaLer,
  contaComoSignatario,
  nomeDe,
  participantes,
  ROTULOS_DA_RESPOSTA,
  ROTULOS_DO_MODO,
  tituloDo,
} from '../../envelope/situacao'
import type { ProvasDoSignatario } from '../../servidor/provas'
import type { AssinaturasConfig, ComoFoiDigital, Envelope, Signatario } from '../../tipos'

/**
 * The clock's name goes along because the hour is local: 15:04:05 in UTC on 10 March 2026 comes
 * out as "10/03/2026 às 12:04:05".
 */
export const naHora = (em: unknown): string => `${diaBr(em)} às ${horaComSegundos(em)} (${nomeDoRelogio(em)})`

/** "***.982.247-**": reconhece-o quem o sabe. */
export function cpfDoCarimbo(cpf: string | null | undefined, como: AssinaturasConfig['cpfNoCarimbo']): string {
  // Anything that does not have exactly 11 digits, null included, becomes an empty string, which
  // the mask below leaves as it is.
  const inteiro = soDigitos(cpf).length === 11 ? formatarCpf(cpf) : ''
  // With 529.982.247-25, the first three digits and the last two become asterisks, and the middle
  // group ".982.247-" is kept with its punctuation. Any setting other than 'completo' masks.
  return como === 'completo' ? inteiro : inteiro.replace(/^\d{3}(.*)\d{2}$/, '***$1**')
}

/**
 * Being a Record over ComoFoiDigital, it stops compiling if that type gains a way of signing
 * without a phrase here.
 */
const COMO_FOI: Readonly<Record<ComoFoiDigital, string>> = {
  'certificado-arquivo': 'certificado digital ICP-Brasil (arquivo A1)',
  'certificado-nuvem': 'certificado digital ICP-Brasil (em nuvem)',
  'certificado-programa': 'certificado digital ICP-Brasil (cartão ou token)',
  cidadao: 'conta do governo',
}

/**
 * registroDeAssinaturas hands this same object on to daPessoa, so whatever one person's rows need
 * has to be in it.
 */
interface DoRegistro {
  envelope: Envelope
  /** O id de quem assina → o que deu. */
  provas: ReadonlyMap<string, ProvasDoSignatario>
  cpfNoCarimbo: AssinaturasConfig['cpfNoCarimbo']
  empresa: string
  /** O endereço público do sistema. */
  enderecoDaVerificacao: string | null
}

/**
 * The order decides: a certificate signature wins over a drawn or typed one, and whoever has none
 * of them gets an empty list, so the report shows no mark.
 */
function comoAssinou({ digital }: Signatario, provas: ProvasDoSignatario | undefined): Bloco[] {
  const { assinatura } = provas?.resposta ?? {}
  if (digital)
    return [
      {
        estilo: 'par',
        rotulo: 'Assinatura digital',
        texto: `${digital.titular}, com ${COMO_FOI[digital.como]}, em ${naHora(digital.em)}`,
      },
    ]
  if (assinatura?.tipo === 'desenhada') return [{ estilo: 'assinatura', marca: { desenho: assinatura.caminho } }]
  return assinatura?.tipo === 'digitada' ? [{ estilo: 'assinatura', marca: { aMao: assinatura.nome } }] : []
}

/**
 * Works also for someone with no stored proofs: resposta is then undefined, and the rows that
 * depend on it vanish.
 */
function daPessoa(pessoa: Signatario, { provas, cpfNoCarimbo }: DoRegistro): Bloco[] {
  const dela = provas.get(pessoa.id)
  const { resposta, evidencias = [] } = dela ?? {}
  const { cargo, motivo, diasMarcados = [], respondeuEm, cpf, vistoEm } = pessoa
  const { ip, userAgent } = resposta?.rede ?? {}
  // A row's condition is its own text: a false, null, undefined or empty value drops the row in
  // the flatMap below. That is why paginasVistas is compared with undefined, since a count of 0
  // must still be shown.
  const pares: (readonly [string, string | undefined | null | false])[] = [
    ['Resposta', pessoa.resposta && `${ROTULOS_DA_RESPOSTA[pessoa.resposta]} em ${naHora(respondeuEm)}`],
    ['Pela empresa', assinaPelaEmpresa(pessoa) && (cargo || 'sim')],
    ['CPF', cpfDoCarimbo(cpf, cpfNoCarimbo) + (resposta?.cpfConferido ? ' (digitado pela pessoa e conferido)' : '')],
    ['Motivo', motivo],
    ['Dias com ressalva', diasMarcados.map(dia => diaBr(dia)).join(', ')],
    [
      'Confirmou quem é',
      resposta && `por um código enviado por ${ROTULOS_DOS_CANAIS[resposta.codigo.canal]} a ${resposta.codigo.destino}`,
    ],
    ['Aparelho', resposta && `${nomeDoNavegador(userAgent)}${ip ? ` · IP ${ip}` : ''}`],
    [
      'Em lote',
      resposta?.lote &&
        `assinado em lote, ${resposta.lote.posicao} de ${resposta.lote.total}${vistoEm ? `; aberto em ${naHora(vistoEm)}` : ''}`,
    ],
    [
      'Leitura',
      resposta?.paginasVistas !== undefined &&
        `${pluralizar(resposta.paginasVistas, 'página vista', 'páginas vistas')} em ${resposta.segundos} s`,
    ],
    ...evidencias.map(
      ({ tipo, hash, em }) => [ROTULOS_DAS_EVIDENCIAS[tipo], `${naHora(em)} · SHA-256 ${hash}`] as const,
    ),
  ]
  return [
    { estilo: 'pessoa', texto: nomeDe(pessoa) },
    ...pares.flatMap(([rotulo, texto]) => (texto ? { estilo: 'par' as const, rotulo, texto } : [])),
    ...comoAssinou(pessoa, dela),
  ]
}

/** As páginas que fecham o documento: o que se enviou, quem respondeu, e como cada um provou quem era. */
export function registroDeAssinaturas(tudo: DoRegistro): Folhas {
  const { envelope, empresa, enderecoDaVerificacao: qr } = tudo
  const { documentos = [], modo = 'assinatura', criadoPorNome, criadoEm, signatarios = [] } = envelope
  const codigo = codigoParaLer(envelope.codigoVerificacao)
  // Those who do not count as signers get no block of their own; their names share one line at the
  // end, omitted when there are none.
  const copias = signatarios.filter(pessoa => !contaComoSignatario(pessoa)).map(nomeDe)
  const par = (rotulo: string, texto: string): Bloco => ({ estilo: 'par', rotulo, texto })
  return {
    qr,
    rodape: `${empresa} · Código de verificação ${codigo}`,
    blocos: [
      { estilo: 'titulo', texto: 'Relatório de assinaturas' },
      { estilo: 'texto', texto: tituloDo(envelope) },
      par('Enviado por', `${criadoPorNome ?? ''} (${empresa}) em ${naHora(criadoEm)}`),
      par('Tipo', ROTULOS_DO_MODO[modo]),
      par('Código de verificação', codigo),
      ...(qr ? [par('Para conferir', qr)] : []),
      { estilo: 'secao', texto: documentos.length === 1 ? 'Documento' : 'Documentos' },
      ...documentos.map(({ nome, paginas, hashOriginal }) =>
        par(nome, `${pluralizar(paginas, 'página', 'páginas')} · SHA-256 ${hashOriginal}`),
      ),
      { estilo: 'secao', texto: 'Quem respondeu' },
      ...participantes(envelope).flatMap(pessoa => daPessoa(pessoa, tudo)),
      ...(copias.length ? [par('Só recebem a cópia', copias.join(', '))] : []),
      {
        estilo: 'miudo',
        texto:
          'Assinatura eletrônica admitida pelas partes (MP 2.200-2/2001, art. 10, § 2º). Cada arquivo acima é o que se enviou: a impressão digital (SHA-256) muda com qualquer letra trocada.',
      },
    ],
  }
}

/** O que o lacre diz de si, a quem abre o PDF num leitor. */
export function motivoDoLacre(envelope: Envelope): string {
  // The cut to three comes before the filter on answers. With five participants of whom the second
  // has not answered, the text names the first and the third, and does not go on to the fourth.
  const respostas = participantes(envelope)
    .slice(0, 3)
    .flatMap(pessoa =>
      pessoa.resposta ? `${nomeDe(pessoa)}: ${comInicialMaiuscula(ROTULOS_DA_RESPOSTA[pessoa.resposta])}` : [],
    )
  // Os parênteses e a barra invertida sairiam dobrados no arquivo.
  return [`Documento ${codigoParaLer(envelope.codigoVerificacao)}`, ...respostas].join(' · ').replace(/[()\\]/g, ' ')
}
