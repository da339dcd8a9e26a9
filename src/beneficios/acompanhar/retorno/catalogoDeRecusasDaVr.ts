/*
 * Turns the free text of a refusal into a type, an explanation and an instruction the user can
 * follow. classificarRecusa normalises the text and takes the first catalogue entry whose pattern
 * matches, or DESCONHECIDA when none does. It also pulls out the quoted terms and the CPFs, which
 * the reader of the return later uses to find the product codes and the person.
 */
import { normalizarTexto, soDigitos } from '@/data/texto/basico'

export const rotulosDasRecusas = {
  'centro-de-custo': 'Centro de custo',
  'data-do-credito': 'Data do crédito',
  cpf: 'CPF',
  nascimento: 'Data de nascimento',
  nome: 'Nome',
  'local-de-entrega': 'Local de entrega',
  cnpj: 'CNPJ',
  produto: 'Produto',
  'produto-do-portal': 'Produto escolhido no portal',
  valor: 'Valor',
  duplicado: 'Beneficiário repetido',
  email: 'E-mail',
  desconhecida: 'Outra recusa',
}

/**
 * Derived from the labels, so a catalogue entry whose type has no label doesn't compile.
 */
export type TipoDaRecusa = keyof typeof rotulosDasRecusas

export const NOS_PARAMETROS = 'Parâmetros DP → Benefícios → VR'
/**
 * These two are tested against normalised text, hence no accents or capitals in them. They are
 * exported because the same patterns later tell the portal's side of a product mismatch from the
 * file's side.
 */
export const PRODUTO_DO_PORTAL = /sumario\s+nao\s+encontrad/
export const PRODUTO_DO_ARQUIVO = /arquivo\s+nao\s+informad/

// O arquivo sai da ficha como estava no congelamento: corrigi-la não basta.
const naFicha = (dado: string) =>
  `Corrija ${dado} na ficha da pessoa (Pessoas → Colaboradores), reabra o pedido, refaça a conferência e gere o arquivo de novo.`
/**
 * Here a new file is enough; the pedido needn't be reopened as it must be for a correction in
 * naFicha.
 */
const nosParametros = (dado: string) => `Confira ${dado} em ${NOS_PARAMETROS} e gere o arquivo de novo.`

/** Vale a primeira que reconhece o texto: quase toda recusa cita um CPF, e por isso a dele vem no fim. */
const catalogoDeRecusasDaVr: [tipo: TipoDaRecusa, teste: RegExp, explicacao: string, oQueFazer: string][] = [
  [
    'produto-do-portal',
    new RegExp(`${PRODUTO_DO_PORTAL.source}|${PRODUTO_DO_ARQUIVO.source}`),
    'O produto escolhido no portal não é o que está dentro do arquivo',
    'Refaça o upload do mesmo arquivo, escolhendo no portal o produto que vai dentro dele.',
  ],
  [
    'centro-de-custo',
    /centro\s+(de\s+)?custo/,
    'A VR não conhece o centro de custo',
    nosParametros('os centros de custo'),
  ],
  [
    'local-de-entrega',
    /local\s+(de\s+)?entrega/,
    'A VR não aceitou o local de entrega',
    nosParametros('o local de entrega'),
  ],
  [
    'data-do-credito',
    /data\s+(d[eo]\s+)?(credito|agendamento)/,
    'A data do crédito já passou, ou não dá à VR o prazo de que ela precisa',
    nosParametros('a data do crédito'),
  ],
  [
    'duplicado',
    /duplic|repetid|mais de uma vez/,
    'A mesma pessoa aparece mais de uma vez no pedido',
    'Procure duas fichas com o mesmo CPF em Pessoas → Colaboradores, corrija e refaça a conferência.',
  ],
  ['nascimento', /nascimento/, 'A data de nascimento falta, ou não é a que a VR tem', naFicha('a data de nascimento')],
  ['email', /\be-?mail\b/, 'A VR não aceitou o e-mail', nosParametros('o e-mail de contato')],
  [
    'valor',
    /\bvalor\b/,
    'O valor está fora dos limites do contrato com a VR',
    'Reabra o pedido e ajuste o valor da pessoa, ou peça à VR para rever o limite.',
  ],
  [
    'produto',
    /\bproduto\b/,
    'O produto não faz parte do contrato desta empresa',
    nosParametros('o produto contratado'),
  ],
  [
    'cnpj',
    /\bcnpj\b/,
    'O CNPJ do arquivo não é o do cliente da VR que fez o upload',
    'Entre no portal com o acesso desta empresa, e confira o CNPJ dela em Administração → Empresas.',
  ],
  ['nome', /\bnome\b/, 'A VR não aceitou o nome', naFicha('o nome')],
  ['cpf', /\bcpf\b/, 'O CPF é inválido, ou não confere com o cadastro da VR', naFicha('o CPF')],
]

/**
 * Without the cast tipo would widen to string, and the result could no longer index
 * rotulosDasRecusas.
 */
const DESCONHECIDA = {
  tipo: 'desconhecida' as TipoDaRecusa,
  explicacao:
    'Esta recusa ainda não está no catálogo do sistema — o texto da VR está logo abaixo, exatamente como veio.',
  oQueFazer:
    'Leia o texto da VR. Se não ficar claro o que corrigir, ligue para a central da VR com o número do pedido e o sequencial da linha.',
}

export function classificarRecusa(texto: string) {
  // Takes what stands in parentheses, up to 80 characters with no nesting; blank ones are dropped.
  const citado = [...texto.matchAll(/\(([^()]{1,80})\)/g)].flatMap(([, dentro]) => dentro!.trim() || [])
  // The digit checks on both sides keep 11 digits inside a 14-digit CNPJ from passing as a CPF.
  // The Set merges spellings: "529.982.247-25 (52998224725)" gives one entry.
  const cpfs = [...new Set(texto.match(/(?:^|\D)\d{3}\.?\d{3}\.?\d{3}-?\d{2}(?!\d)/g)?.map(soDigitos))]
  // Order decides: a text with both "nascimento" and "CPF" is classed as nascimento, since cpf is
  // tested last. Place a new entry before any broader pattern that would also match its texts.
  const conhecida = catalogoDeRecusasDaVr.find(([, teste]) => teste.test(normalizarTexto(texto)))
  if (!conhecida) return { ...DESCONHECIDA, citado, cpfs }
  const [tipo, , explicacao, oQueFazer] = conhecida
  // A quoted term such as (VBR) is added to the explanation, but not when the text cites a CPF.
  const citacao = citado.length && !cpfs.length ? ` (${citado.join(', ')})` : ''
  return { tipo, explicacao: `${explicacao}${citacao}.`, oQueFazer, citado, cpfs }
}
