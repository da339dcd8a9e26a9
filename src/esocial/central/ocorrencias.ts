/*
 * Turns an occurrence returned for an event into a sentence the user can act on, plus the place to
 * correct it. The code is normalized first, then matched against the field-specific cases, and
 * only after that against the general table. The government's own words are quoted after the
 * explanation, cut to a limit. For a prestador, shortcuts to the employee screen are redirected to
 * the prestadores screen.
 */
import type { LocalDaCorrecao } from '@/cadastro/esocial/pendencia'
import type { OcorrenciaDoEvento, ReferenciaDoEvento } from '../tipos'

/**
 * ondeCorrigir is null when there is no single place to send the user, as with MONTAGEM.
 */
export interface TraducaoDaOcorrencia {
  traducao: string
  ondeCorrigir: LocalDaCorrecao | null
}

/**
 * Marks a failure to assemble the event, so nothing came back from the government and no quote or
 * code is appended to the explanation.
 */
const MONTAGEM = 'MONTAGEM'
/**
 * The quote is cut on its own first, so that a long description cannot push the closing "(código …
 * do eSocial)" out of the total limit below.
 */
const MAIOR_CITACAO = 300
const MAIOR_TRADUCAO = 1_500

const FICHA = 'funcionarios'
const naFicha = (campo: string): LocalDaCorrecao => ({ tela: FICHA, campo })
const naCentral = (campo: string): LocalDaCorrecao => ({ tela: 'esocial', campo })

/** A frase do governo vai sempre junto: a explicação diz o que conferir, e não o que ele disse. */
const CONHECIDAS: readonly [codigos: string[], onde: LocalDaCorrecao | null, explicacao: string][] = [
  [
    ['1801', '911', '1261', '272'],
    { tela: 'empresas', campo: 'esocial' },
    'Um dado da empresa não confere com o que o governo sabe dela. Confira o bloco do eSocial na ficha da empresa e reenvie.',
  ],
  [['197'], naFicha('admissao'), 'O governo não aceitou a data de admissão. Confira-a na ficha e reenvie.'],
  [
    ['172', '196', '1898'],
    naFicha('esocial.transferencia'),
    'Os dados do vínculo anterior não conferem. Confira na ficha o CNPJ, a matrícula e a data da transferência e reenvie.',
  ],
  [
    ['175'],
    naFicha('nome'),
    'O nome não confere com o do CPF na Receita Federal. Escreva-o na ficha inteiro, sem abreviar, e reenvie.',
  ],
  [
    ['176'],
    naFicha('dataNasc'),
    'A data de nascimento não confere com a do CPF na Receita Federal. Corrija-a na ficha e reenvie.',
  ],
  [['170'], naFicha('esocial'), 'Um dado do vínculo não foi aceito. Confira o bloco do eSocial na ficha e reenvie.'],
  [['1275'], naFicha('admissao'), 'As datas do contrato não combinam com a admissão. Confira-as na ficha e reenvie.'],
  [
    ['312'],
    naCentral('cadastro'),
    'O governo não achou o cadastro da empresa valendo nessa data. Confira na aba Cadastro se o S-1000 foi aceito, e desde quando vale, e reenvie.',
  ],
  [
    ['303', '304', '315', '1074'],
    naCentral('cadastro'),
    'O evento depende de um cadastro da empresa que o governo não tem nesse período. Confira a aba Cadastro e reenvie.',
  ],
  [
    ['269'],
    naCentral('rubricas'),
    'O evento usa uma rubrica que o governo não tem nesse mês. Envie-a (S-1010) na aba Rubricas e reenvie.',
  ],
  [
    ['314'],
    naCentral('lotacoes'),
    'O evento usa uma lotação que o governo não tem nesse mês. Envie-a (S-1020) na aba Cadastro e reenvie.',
  ],
  [
    ['620', '1257', '588'],
    { tela: 'fechamento-folha' },
    'O evento não combina com a situação do mês no governo. Veja no Fechamento da Folha se o mês está aberto e o que já foi aceito.',
  ],
  [
    [MONTAGEM],
    null,
    'O sistema não conseguiu montar o evento com os dados que tem: nada foi ao governo. Abra o evento para ver o que falta, corrija e reenvie.',
  ],
]

/**
 * Flattens each row into one entry per code, so '1801' and '911' lead to the same explanation.
 * Keys must be written as codigoLimpo produces them, upper case and without MS or leading zeros,
 * or the lookup misses. If a code were listed in two rows, the later row would win.
 */
const POR_CODIGO = new Map(
  CONHECIDAS.flatMap(([codigos, onde, explicacao]) => codigos.map(codigo => [codigo, { onde, explicacao }] as const)),
)

/** O mesmo código serve a vários campos; o caminho do campo diz qual. */
const ESPECIAIS = [
  {
    codigo: '175',
    local: /dependente/i,
    explicacao: 'O nome de um dependente não foi aceito. Confira-o no bloco do eSocial da ficha e reenvie.',
    atalho: naFicha('esocial.dependentes'),
  },
  {
    codigo: '176',
    local: /dependente/i,
    explicacao: 'O nascimento de um dependente não foi aceito. Confira-o no bloco do eSocial da ficha e reenvie.',
    atalho: naFicha('esocial.dependentes'),
  },
]

/**
 * Null and undefined become an empty text, and line breaks, tabs and repeated spaces collapse into
 * one space.
 */
export const numaLinhaSo = (texto: string | null | undefined): string => (texto ?? '').replace(/\s+/g, ' ').trim()

/** "MS0197" e "0197" são o 197. */
const codigoLimpo = (codigo: unknown): string =>
  String(codigo ?? '')
    .trim()
    .toUpperCase()
    .replace(/^(MS)?0*(?=\d)/, '')

/**
 * Only shortcuts to the employee screen change: the copy gets tela 'prestadores' and keeps campo.
 * Others pass through as they are, and undefined becomes null.
 */
const deQuem = (onde: LocalDaCorrecao | null | undefined, prestador: boolean): LocalDaCorrecao | null =>
  onde?.tela === FICHA && prestador ? { ...onde, tela: 'prestadores' } : (onde ?? null)

/**
 * Cleaning a code that is already clean changes nothing: '197' stays '197', so traduzirOcorrencia
 * can pass its own normalized code.
 */
const ondeCorrigirPeloCodigo = (codigo: unknown, prestador = false): LocalDaCorrecao | null =>
  deQuem(POR_CODIGO.get(codigoLimpo(codigo))?.onde, prestador)

/**
 * Returns null both for a missing occurrence and for a code in neither table, so the caller has to
 * decide what to show in those cases.
 */
export function traduzirOcorrencia(
  ocorrencia: OcorrenciaDoEvento | null | undefined,
  referencia?: Pick<ReferenciaDoEvento, 'tipo'>,
): TraducaoDaOcorrencia | null {
  if (!ocorrencia) return null
  const codigo = codigoLimpo(ocorrencia.codigo)
  // The special case needs both the code and the field path to match: '175' with a path containing
  // "dependente" is about a dependent's name, while any other path falls back to the general
  // '175'. The patterns carry no g flag, which matters because test would then remember its
  // position between calls.
  const especial = ESPECIAIS.find(caso => caso.codigo === codigo && caso.local.test(ocorrencia.localizacao ?? ''))
  const explicacao = (especial ?? POR_CODIGO.get(codigo))?.explicacao
  if (!explicacao) return null
  // Trailing dots and spaces go after the cut, since the sentence adds its own full stop: "Data
  // inválida. " is quoted as "Data inválida".
  const citacao = numaLinhaSo(ocorrencia.descricao)
    .slice(0, MAIOR_CITACAO)
    .replace(/[. ]+$/, '')
  // An empty description drops the whole quote and leaves just the code in brackets.
  const doGoverno = `${citacao && ` O governo disse: "${citacao}".`} (código ${codigo} do eSocial)`
  const prestador = referencia?.tipo === 'prestador'
  return {
    traducao: `${explicacao}${codigo === MONTAGEM ? '' : doGoverno}`.slice(0, MAIOR_TRADUCAO),
    ondeCorrigir: especial ? deQuem(especial.atalho, prestador) : ondeCorrigirPeloCodigo(codigo, prestador),
  }
}
