/*
 * Provides the wording of the night report: fixed phrases and the treatment of each risk, both
 * replaceable by the environment's configuration. `frasesDoRelatorio` and `tratamentosDoRelatorio`
 * pass their part of the config to one merge, which lays the written texts over the defaults. The
 * phrases come back with their `{{...}}` places still unfilled.
 */
import type { EventosConfig } from '../tipos'

/**
 * Used through `satisfies`, which checks each entry but keeps the literal keys that `ChaveDaFrase`
 * is built from.
 */
export interface FraseDoRelatorio {
  rotulo: string
  padrao: string
  /**
   * The places a replacement may use, not those the default uses: `dinamicaRondaBanheiros` lists
   * three and its default has none.
   */
  lugares: readonly string[]
}

/** As frases do relatório da noite que o ambiente pode trocar, com o que vale enquanto não troca. */
export const FRASES_DO_RELATORIO = {
  dinamicaBriefing: {
    rotulo: 'Dinâmica: a reunião com a equipe',
    padrao: 'A equipe da {{empresa}} se apresentou {{as_hora}} em {{casa}} e recebeu as orientações da noite.',
    lugares: ['empresa', 'casa', 'as_hora'],
  },
  dinamicaRondaBanheiros: {
    rotulo: 'Dinâmica: a ronda nos banheiros',
    padrao: 'Durante todo o evento houve ronda nos banheiros e nas áreas de circulação.',
    lugares: ['empresa', 'casa', 'as_hora'],
  },
  encerramentoGerencia: {
    rotulo: 'Encerramento pela gerência',
    padrao: 'A gerência de {{casa}} encerrou o evento às {{hora}}.',
    lugares: ['hora', 'casa'],
  },
  encerramentoVarredura: {
    rotulo: 'Varredura final',
    padrao: 'A varredura final foi feita às {{hora}}, sem pessoas no interior de {{casa}}.',
    lugares: ['hora', 'casa'],
  },
  semPresencas: {
    rotulo: 'Recursos: quando não há o que listar',
    padrao: 'Não há presenças registradas nesta noite.',
    lugares: [],
  },
  tratamentoDemais: {
    rotulo: 'Tratamento dos riscos: parágrafo final',
    padrao: 'As demais situações foram tratadas conforme a orientação da coordenação e comunicadas à gerência da casa.',
    lugares: [],
  },
  semOcorrencias: {
    rotulo: 'Sem ocorrências',
    padrao: 'Não houve ocorrências nesta noite.',
    lugares: [],
  },
  semAchados: {
    rotulo: 'Sem objetos encontrados',
    padrao: 'Nenhum objeto foi encontrado.',
    lugares: [],
  },
  achadosNaoRegistrados: {
    rotulo: 'Objetos encontrados que não foram registrados',
    padrao: 'Nenhum objeto encontrado foi registrado neste relatório.',
    lugares: [],
  },
  semApreensoes: {
    rotulo: 'Sem apreensões',
    padrao: 'Não houve apreensões.',
    lugares: [],
  },
  semEncerramento: {
    rotulo: 'Sem horários de encerramento',
    padrao: 'Os horários de encerramento não foram registrados.',
    lugares: [],
  },
  semAssinatura: {
    rotulo: 'No lugar da assinatura',
    padrao: 'Relatório ainda sem a assinatura do responsável.',
    lugares: [],
  },
  rodape: {
    rotulo: 'Nota final',
    padrao: 'Documento gerado em {{gerado_em}} para {{casa}}.',
    lugares: ['gerado_em', 'casa'],
  },
} satisfies Record<string, FraseDoRelatorio>

export type ChaveDaFrase = keyof typeof FRASES_DO_RELATORIO

/** Os riscos com que um relatório começa, e como cada um se trata. */
export const TRATAMENTOS_DOS_RISCOS: Readonly<Record<string, string>> = {
  'Brigas e desentendimentos':
    'A equipe ficou distribuída pelos pontos de maior movimento, afastou os envolvidos ao primeiro sinal e acionou a coordenação.',
  'Furto de objetos pessoais':
    'Houve ronda entre o público e orientação para que ninguém deixasse pertences sem vigilância.',
  'Entrada de pessoas não autorizadas':
    'O acesso foi controlado nas entradas, com conferência de ingressos, credenciais e documentos.',
  'Entrada de objetos proibidos':
    'Houve revista na entrada, feita por profissional do mesmo sexo, com recolhimento do que não é permitido.',
  'Mal-estar do público':
    'A equipe encaminhou ao atendimento médico quem precisou, e manteve livres as passagens até ele.',
  'Superlotação e saídas obstruídas':
    'A lotação foi acompanhada com a gerência da casa, e as saídas de emergência ficaram livres durante toda a noite.',
}

/** De um risco que o ambiente escreveu e ainda não disse como trata. */
export const TRATAMENTO_DE_OUTRO_RISCO =
  'A situação foi acompanhada pela coordenação durante toda a noite, junto da gerência da casa.'

/**
 * Null or undefined is accepted, and gives the defaults alone.
 */
type Config = Pick<EventosConfig, 'textosRelatorio' | 'tratamentosRisco'> | null | undefined

/**
 * With defaults {a: 'x', b: 'y'} and environment {a: ' z ', b: ' '}, the result is {a: 'z', b:
 * 'y'}.
 */
const doAmbienteOuPadrao = (
  doAmbiente: Record<string, string> | undefined,
  padroes: Readonly<Record<string, string>>,
) => {
  // Stored data may not match its declared type, so the `typeof` test comes before `trim`, which
  // would throw on a number or null. Blank texts are dropped so they cannot erase a default.
  const escritos = Object.entries(doAmbiente ?? {}).filter(([, texto]) => typeof texto === 'string' && texto.trim())
  // The environment's entries are spread last so that they win. Keys absent from the defaults are
  // kept too, which is how a new risk gets its treatment.
  return { ...padroes, ...Object.fromEntries(escritos.map(([chave, texto]) => [chave, texto.trim()])) }
}

/**
 * Reduced once, at module load, to the key and text pairs the merge expects.
 */
const FRASES_PADRAO = Object.fromEntries(
  Object.entries(FRASES_DO_RELATORIO).map(([chave, { padrao }]) => [chave, padrao]),
)

/**
 * The cast holds because each key of `FRASES_DO_RELATORIO` is in the defaults and the merge never
 * removes one.
 */
export const frasesDoRelatorio = (config: Config): Record<ChaveDaFrase, string> =>
  doAmbienteOuPadrao(config?.textosRelatorio, FRASES_PADRAO) as Record<ChaveDaFrase, string>

/**
 * Keys are free text, so a risk nobody described gives undefined at run time although the type
 * says string.
 */
export const tratamentosDoRelatorio = (config: Config): Record<string, string> =>
  doAmbienteOuPadrao(config?.tratamentosRisco, TRATAMENTOS_DOS_RISCOS)
