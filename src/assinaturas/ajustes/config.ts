/*
 * Turns whatever is stored into complete settings, says what keeps a draft from being saved, and
 * applies the settings to people and documents. configParaEnvio swaps invalid values for defaults,
 * and configParaEdicao builds on it to cut texts and reasons down to what the form accepts.
 * errosDaConfig uses the same ehPrazo and ehIntervalo as the reading side, so both agree on the
 * ranges. aplicarPadroesAoSignatario and prazoDoDocumento then work out one person's channels and
 * proofs and one document's deadline.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { comoTexto } from '@/data/texto/basico'
import { OUTRO_MOTIVO } from '../assinar/montarResposta'
import {
  CANAIS_DO_CODIGO,
  DIAS_ENTRE_LEMBRETES,
  LEMBRETE_PADRAO,
  maximoDeMotivos,
  PRAZO_EM_DIAS,
  tamanhoMaximoDaAssinaturaDoEmail,
  tamanhoMaximoDaMensagem,
  tamanhoMaximoDoMotivo,
} from '../envelope/constantes'
import { anosMaximosDeGuarda, prazosDeGuardaNormalizados } from '../envelope/guarda'
import { lembreteNormalizado, problemasDoLembrete } from '../envelope/lembrete'
import type { AssinaturasConfig, ModoDoEnvelope, PedidoDeEnvelope, PessoaDoEnvio } from '../tipos'
import { problemasDosSetores, setoresNormalizados } from './setores'

/** Os tipos de documento que têm prazo próprio; os outros saem com o prazo padrão. */
export const TIPOS_COM_PRAZO = {
  contrato: { rotulo: 'Contrato', dias: 15 },
  ciencia: { rotulo: 'Documento para dar ciência', dias: 7 },
} as const
type TipoComPrazo = keyof typeof TIPOS_COM_PRAZO
/**
 * prazosPorTipo walks this list, so a type added to TIPOS_COM_PRAZO gets a deadline by itself, and
 * a stored key outside it is dropped.
 */
const TIPOS = Object.keys(TIPOS_COM_PRAZO) as TipoComPrazo[]

const MOTIVOS_DE_RECUSA_PADRAO: readonly string[] = [
  'Os dados estão errados',
  'Não reconheço este documento',
  'Quero falar com quem enviou antes de assinar',
  OUTRO_MOTIVO,
]

type Guardado = Readonly<Record<string, unknown>>

/**
 * Takes any value: what is not an array counts as empty, and entries that are blank or not text
 * are dropped, so ['', 3] gives []. The texts that remain are not trimmed.
 */
const textos = (valor: unknown): string[] =>
  (Array.isArray(valor) ? valor : []).filter((item): item is string => typeof item === 'string' && !!item.trim())
/**
 * Both ends are included. Number.isInteger converts nothing, so '9', 2.5, NaN and null all fail
 * before the comparisons run.
 */
const entre = (valor: unknown, minimo: number, maximo: number): valor is number =>
  Number.isInteger(valor) && (valor as number) >= minimo && (valor as number) <= maximo

const ehPrazo = (dias: unknown): dias is number => entre(dias, PRAZO_EM_DIAS.minimo, PRAZO_EM_DIAS.maximo)
/**
 * Unlike a deadline, 0 is valid here and means no reminder.
 */
const ehIntervalo = (dias: unknown): dias is number => entre(dias, 0, DIAS_ENTRE_LEMBRETES.maximo)

const prazosPorTipo = (guardados: Guardado): Record<string, number> =>
  Object.fromEntries(
    TIPOS.map(tipo => {
      // Each type is judged alone: with { contrato: 0 } stored, contrato goes back to 15, and
      // ciencia, which is missing, gets 7.
      const dias = guardados[tipo]
      return [tipo, ehPrazo(dias) ? dias : TIPOS_COM_PRAZO[tipo].dias]
    }),
  )

/** Os ajustes como o envio os usa: completos e válidos, esteja o que estiver guardado. */
export function configParaEnvio(valor?: unknown): AssinaturasConfig {
  const guardado = comoMapa(valor)
  const canais = textos(guardado.canaisPadrao)
  // Filtering the known channels, and not the stored ones, drops unknown names and repeats and
  // settles the order.
  const canaisPadrao = CANAIS_DO_CODIGO.filter(canal => canais.includes(canal))
  const motivos = textos(guardado.motivosDeRecusa)
  const { prazoDiasPadrao, lembreteACadaDiasPadrao, pedirCpfDeColaborador, avisoNoRelogio, atualizadoPorNome } =
    guardado
  // Each comparison sets what a missing or malformed switch means: !== false leaves
  // pedirCpfDeColaborador and avisoNoRelogio on, and === true leaves canalDiferenteDoLink off,
  // even for 'sim'. The default reasons and reminder are copied, so changing the returned object
  // does not alter the shared constants.
  return {
    prazoDiasPadrao: ehPrazo(prazoDiasPadrao) ? prazoDiasPadrao : PRAZO_EM_DIAS.padrao,
    lembreteACadaDiasPadrao: ehIntervalo(lembreteACadaDiasPadrao)
      ? lembreteACadaDiasPadrao
      : DIAS_ENTRE_LEMBRETES.padrao,
    ordemPadrao: guardado.ordemPadrao === 'sequencial' ? 'sequencial' : 'paralela',
    canaisPadrao: canaisPadrao.length ? canaisPadrao : ['email', 'whatsapp'],
    pedirCpfDeColaborador: pedirCpfDeColaborador !== false,
    canalDiferenteDoLink: guardado.canalDiferenteDoLink === true,
    mensagemPadrao: comoTexto(guardado.mensagemPadrao),
    motivosDeRecusa: motivos.length ? motivos : [...MOTIVOS_DE_RECUSA_PADRAO],
    assinaturaDoEmail: comoTexto(guardado.assinaturaDoEmail),
    cpfNoCarimbo: guardado.cpfNoCarimbo === 'completo' ? 'completo' : 'parcial',
    prazosDeGuarda: prazosDeGuardaNormalizados(guardado.prazosDeGuarda),
    setores: setoresNormalizados(guardado.setores),
    prazosPorTipo: prazosPorTipo(comoMapa(guardado.prazosPorTipo)),
    lembretePadrao: lembreteNormalizado(guardado.lembretePadrao) ?? { ...LEMBRETE_PADRAO },
    avisoNoRelogio: avisoNoRelogio !== false,
    atualizadoPorNome: comoTexto(atualizadoPorNome) || null,
  }
}

/**
 * Compares the whole text, so "Outro assunto" stays and only an exact OUTRO_MOTIVO goes.
 */
const semOutro = (motivos: readonly string[]): string[] => motivos.filter(motivo => motivo !== OUTRO_MOTIVO)

/** O "Outro" vai sempre no fim: é ele que abre o texto livre. */
export const comOutroNoFim = (motivos: readonly string[]): string[] => [...semOutro(motivos), OUTRO_MOTIVO]

/** Os ajustes como a tela deles os abre. */
export function configParaEdicao(valor?: unknown): AssinaturasConfig {
  const config = configParaEnvio(valor)
  // Trimming has to come before semOutro: ' Outro ' then counts as OUTRO_MOTIVO and does not
  // appear a second time as an ordinary reason.
  const motivos = config.motivosDeRecusa.map(motivo => motivo.trim().slice(0, tamanhoMaximoDoMotivo))
  // The cut keeps one place free for OUTRO_MOTIVO: with a limit of 10, nine other reasons stay.
  // Long texts are shortened here only; configParaEnvio returns them at full length.
  return {
    ...config,
    mensagemPadrao: config.mensagemPadrao.slice(0, tamanhoMaximoDaMensagem),
    assinaturaDoEmail: config.assinaturaDoEmail.slice(0, tamanhoMaximoDaAssinaturaDoEmail),
    motivosDeRecusa: comOutroNoFim(semOutro(motivos).slice(0, maximoDeMotivos - 1)),
  }
}

const ENDERECO_DE_SITE = /https?:\/\/|www\.|[\p{L}\p{N}_-]\.(?:com|br|net|org|io)(?![\p{L}\p{N}_])/iu

type CampoDaConfig = keyof AssinaturasConfig

/** O que impede salvar os ajustes, na ordem em que se diz. */
export function errosDaConfig(config: AssinaturasConfig): { campo: CampoDaConfig; texto: string | false }[] {
  const { minimo, maximo } = PRAZO_EM_DIAS
  const { assinaturaDoEmail, motivosDeRecusa } = config
  // The rules written out here yield an entry even when met, with texto false, so whoever reads
  // the list has to skip those. A field can appear more than once, as assinaturaDoEmail does for
  // length and for links, and its order here is the order of the messages.
  return [
    {
      campo: 'prazoDiasPadrao',
      texto: !ehPrazo(config.prazoDiasPadrao) && `O prazo padrão vai de ${minimo} a ${maximo} dias.`,
    },
    {
      campo: 'lembreteACadaDiasPadrao',
      texto:
        !ehIntervalo(config.lembreteACadaDiasPadrao) &&
        `O lembrete vai de 0 (sem lembrete) a ${DIAS_ENTRE_LEMBRETES.maximo} dias.`,
    },
    { campo: 'canaisPadrao', texto: !config.canaisPadrao.length && 'Marque ao menos um canal para o código.' },
    {
      campo: 'mensagemPadrao',
      texto:
        config.mensagemPadrao.length > tamanhoMaximoDaMensagem &&
        `A mensagem padrão passa de ${tamanhoMaximoDaMensagem} letras.`,
    },
    {
      campo: 'assinaturaDoEmail',
      texto:
        assinaturaDoEmail.length > tamanhoMaximoDaAssinaturaDoEmail &&
        `A assinatura do e-mail passa de ${tamanhoMaximoDaAssinaturaDoEmail} letras.`,
    },
    {
      campo: 'assinaturaDoEmail',
      texto:
        ENDERECO_DE_SITE.test(assinaturaDoEmail) &&
        'A assinatura do e-mail não pode ter link nem endereço de site — o único link do e-mail é o do documento.',
    },
    {
      campo: 'motivosDeRecusa',
      texto: motivosDeRecusa.at(-1) !== OUTRO_MOTIVO && 'A lista de motivos de recusa tem de terminar em "Outro".',
    },
    {
      campo: 'motivosDeRecusa',
      texto: motivosDeRecusa.length > maximoDeMotivos && `No máximo ${maximoDeMotivos} motivos de recusa.`,
    },
    {
      campo: 'prazosDeGuarda',
      texto:
        config.prazosDeGuarda.some(({ anos }) => !entre(anos, 0, anosMaximosDeGuarda)) &&
        `Os prazos de guarda vão de 0 a ${anosMaximosDeGuarda} anos (número inteiro).`,
    },
    ...problemasDosSetores(config.setores).map(frase => ({ campo: 'setores' as const, texto: frase })),
    {
      campo: 'prazosPorTipo',
      texto:
        Object.values(config.prazosPorTipo).some(dias => !ehPrazo(dias)) &&
        `O prazo de cada tipo vai de ${minimo} a ${maximo} dias.`,
    },
    ...problemasDoLembrete(config.lembretePadrao, 'Lembrete padrão').map(frase => ({
      campo: 'lembretePadrao' as const,
      texto: frase,
    })),
  ]
}

/** Os canais do código e as provas de quem acaba de entrar num envio. */
export function aplicarPadroesAoSignatario<
  P extends Pick<PessoaDoEnvio, 'canais' | 'canalDoLink' | 'fatores'> & Partial<Pick<PessoaDoEnvio, 'origem'>>,
>(pessoa: P, config: Pick<AssinaturasConfig, 'canaisPadrao' | 'canalDiferenteDoLink' | 'pedirCpfDeColaborador'>): P {
  // The default only narrows the channels the person already has and adds none; if nothing is
  // left, the next line goes back to the person's own.
  const doPadrao = pessoa.canais.filter(canal => config.canaisPadrao.includes(canal))
  const canais = doPadrao.length ? doPadrao : pessoa.canais
  // Works on the channels already narrowed. With ['email', 'whatsapp'] and the link by whatsapp,
  // ['email'] remains; with only ['whatsapp'] the result is empty, and the return then uses
  // canais, so this rule does not take away the last channel.
  const outros = config.canalDiferenteDoLink ? canais.filter(canal => canal !== pessoa.canalDoLink) : []
  // People of any other origem keep 'cpf' among their fatores, whatever the setting says.
  const semCpf = pessoa.origem === 'ficha' && !config.pedirCpfDeColaborador
  return {
    ...pessoa,
    canais: outros.length ? outros : canais,
    fatores: semCpf ? pessoa.fatores.filter(fator => fator !== 'cpf') : pessoa.fatores,
  }
}

/** O prazo com que um documento começa, conforme o que ele pede. */
export function prazoDoDocumento(
  { prazosPorTipo, prazoDiasPadrao }: Pick<AssinaturasConfig, 'prazosPorTipo' | 'prazoDiasPadrao'>,
  { modo, tipoDocumento }: { modo: ModoDoEnvelope; tipoDocumento?: PedidoDeEnvelope['tipoDocumento'] | null },
): number {
  // The document type counts only when modo is 'assinatura'; otherwise modo itself is the key, so
  // 'ciencia' finds the deadline stored under that name.
  const tipo = modo === 'assinatura' ? tipoDocumento : modo
  // With || and not ??, a deadline of 0 falls back to prazoDiasPadrao too, as does a missing type
  // or one without its own deadline.
  return (tipo && prazosPorTipo[tipo]) || prazoDiasPadrao
}
