/*
 * Turns stored field names and values into text for readers of the trail. A name gets its fixed
 * label if it has one, otherwise it is split into words and given back its accents. A value is
 * formatted by its type and by hints in its field name, such as cents, years or secrets.
 * textoDoValor and textoDeObjeto call each other to go down into lists and maps, carrying along
 * whether the numbers are amounts.
 */
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import { ehDiaIso } from '../calendario/dias'
import { dataHoraBr, diaBr } from '../calendario/textos'
import { normalizarTexto } from '../texto/basico'
import { formatarCentavos } from '../texto/dinheiro'

/** Os campos que o nome, separado em palavras, não diz bem. */
const ROTULOS: Readonly<Record<string, string>> = {
  adiantamentoQuinzenalPct: 'Adiantamento quinzenal (%)',
  categoriaId: 'Categoria',
  centroCustoId: 'Centro de custo',
  clienteId: 'Cliente',
  clienteNome: 'Nome do cliente',
  cnvNumero: 'Número da CNV',
  cnvValidade: 'Validade da CNV',
  contaBancariaId: 'Conta bancária',
  contratoId: 'Contrato',
  dataFim: 'Data do fim',
  dataInicio: 'Data do início',
  dataNasc: 'Data de nascimento',
  desligamentoEm: 'Último dia trabalhado',
  diasDoAtestado: 'Dias',
  email: 'E-mail',
  empresaId: 'Empresa',
  enderecoPartes: 'Endereço em partes',
  escalados: 'Equipe',
  disponiveis: 'Disponíveis',
  funcionarioId: 'Colaborador',
  funcionarioNome: 'Nome do colaborador',
  gruposIds: 'Grupos',
  horaFim: 'Hora do fim',
  horaInicio: 'Hora do início',
  logoDataUrl: 'Logotipo',
  nomeMae: 'Nome da mãe',
  nomePai: 'Nome do pai',
  perfilBeneficioId: 'Perfil de benefícios',
  postoId: 'Posto',
  postoNome: 'Nome do posto',
  responsavelId: 'Responsável',
  role: 'Nível de acesso',
  status: 'Situação',
  tel: 'Telefone',
  usaVA: 'Usa vale-alimentação',
  usaVR: 'Usa vale-refeição',
  usaVT: 'Usa vale-transporte',
  visivelA: 'Posto ou pessoas',
}

/**
 * These names are skipped even when they have a label, as visivelA does; a label only rescues
 * names caught by INTERNO.
 */
const DE_CONTROLE: ReadonlySet<string> = new Set([
  'id',
  'uid',
  'criadoEm',
  'atualizadoEm',
  'criadoPor',
  'atualizadoPor',
  'demo',
  'versao',
  'visivelA',
  'anteriores',
  'vagaVistaEm',
])
/**
 * The endings are case-sensitive: "loteId" matches and "pedido" doesn't. "clienteId" matches too,
 * but counts because it has a label.
 */
const INTERNO = /^_|(Id|Ids|Uid|Uids|Hash|Url|Path)$/

// Uma sigla continua em maiúsculas no meio da frase.
export const comMinuscula = (texto: string) =>
  /^\p{Lu}{2}/u.test(texto) ? texto : texto[0]!.toLowerCase() + texto.slice(1)

const temRotulo = (campo: string) => Object.hasOwn(ROTULOS, campo)

/** Carimbos e ligações técnicas que ninguém mudou de propósito; os que têm rótulo contam. */
export const ignoradoNaComparacao = (campo: string): boolean =>
  DE_CONTROLE.has(campo) || (INTERNO.test(campo) && !temRotulo(campo))

const SIGLAS: ReadonlySet<string> = new Set(
  'aso cbo cep clt cnae cnh cnpj cnv cpf crc ctps cct darf das dp fap fgts gps ibge inss irrf iss nfse os pis rg rh uf va vr vt'.split(
    ' ',
  ),
)
/**
 * Keyed by the normalized form, so the unaccented word from a field name finds its accented
 * spelling.
 */
const PALAVRAS: Readonly<Record<string, string>> = Object.fromEntries(
  'ação alçadas área até cartão cartões código cônjuge crédito débito dígito diária endereço férias função gênero histórico índice líquido mãe máximo média médico mês mínimo matrícula módulo módulos município número observações órgão padrão país período pública público preço previsão próxima próximo química razão saída saúde série serviço serviços sindicância só técnico título última último única único vínculo'
    .split(' ')
    .map(palavra => [normalizarTexto(palavra), palavra]),
)
/**
 * For words missing from PALAVRAS; the first matching ending wins. $1 keeps the plural, so
 * "relatorios" becomes "relatórios".
 */
const TERMINACOES: readonly [RegExp, string][] = [
  [/cao$/, 'ção'],
  [/coes$/, 'ções'],
  [/sao$/, 'são'],
  [/soes$/, 'sões'],
  [/encia(s?)$/, 'ência$1'],
  [/ancia(s?)$/, 'ância$1'],
  [/ario(s?)$/, 'ário$1'],
  [/orio(s?)$/, 'ório$1'],
  [/icio(s?)$/, 'ício$1'],
  [/avel$/, 'ável'],
  [/ivel$/, 'ível'],
]

/** Os nomes dos campos não têm acento; quem lê a trilha, sim. */
function palavraDoCampo(palavra: string): string {
  // Expects a lower-case word. Acronyms come first, then whole words, then endings, so the more
  // specific rule decides.
  if (SIGLAS.has(palavra)) return palavra.toUpperCase()
  if (Object.hasOwn(PALAVRAS, palavra)) return PALAVRAS[palavra]!
  const terminacao = TERMINACOES.find(([fim]) => fim.test(palavra))
  return terminacao ? palavra.replace(...terminacao) : palavra
}

/** "cursoEscoltaValidade" vira "Curso escolta validade"; "endereco.cidade", "Endereço: cidade". */
export function rotuloDoCampo(campo: string): string {
  if (temRotulo(campo)) return ROTULOS[campo]!
  // Um mapa pode ter por chave um nome de gente ou de firma, como "Alfa Ltda.".
  const [mapa, ...dentro] = campo.split('.').filter(Boolean)
  // The rest of the path is labelled by recursion: "dados.cpfTitular" gives "Dados: CPF titular".
  // Empty parts must be dropped beforehand, since a trailing dot would pass an empty string to
  // comMinuscula, which would throw.
  if (dentro.length) return `${rotuloDoCampo(mapa!)}: ${comMinuscula(rotuloDoCampo(dentro.join('.')))}`
  // "valorTotalCentavos" loses its suffix and becomes "valor total". A run of capitals isn't
  // split, so "usaCPF" yields "usa CPF".
  const emPalavras = campo
    .replace(/Centavos$/, '')
    .replace(/([a-z0-9])([A-Z])/g, '$1 $2')
    .split(/[ _-]+/)
    .filter(Boolean)
    .map(palavra => palavraDoCampo(palavra.toLowerCase()))
    .join(' ')
  // A name with no words left, such as "_" or "Centavos", is returned as it is, so the label isn't
  // empty.
  return emPalavras ? emPalavras[0]!.toUpperCase() + emPalavras.slice(1) : campo
}

/**
 * Matches "ano", "anoBase" and "exercicio.ano", but not "plano".
 */
const ANO = /(^|\.)ano([A-Z]|$)|Ano$/
/**
 * Matches anywhere in the name and in any case, so "tokenDeAcesso" is masked too.
 */
const SEGREDO = /senha|token|segredo|secret|certificado|chaveprivada/i
const MAIOR_TEXTO = 300

/** Mapas em que cada número é uma quantia: por mês, categoria, pessoa ou ação. */
const MAPAS_DE_QUANTIAS: ReadonlySet<string> = new Set([
  'alcada',
  'calculados',
  'integral',
  'previa',
  'receitaMeta',
  'valores',
])

/**
 * Zero and false are values, shown as "0" and "Não", not as a dash.
 */
const vazio = (valor: unknown): boolean => valor === null || valor === undefined || valor === ''

function textoDeObjeto(campo: string, valor: object, emQuantias: boolean): string {
  if (valor instanceof MarcaDeEscrita) return valor.marca.$m === 'apagar' ? '—' : '(calculado ao gravar)'
  // Instants must be caught before the generic walk below: a Date has no enumerable entries and
  // would come out as a dash.
  if (valor instanceof Date || 'toMillis' in valor || '$i' in valor) return dataHoraBr('$i' in valor ? valor.$i : valor)
  if (Array.isArray(valor)) {
    if (!valor.length) return '—'
    // Up to 20 simple items are written out; 21 items, or a list holding any object, become a
    // count such as "21 itens".
    const simples = valor.length <= 20 && valor.every(item => typeof item !== 'object' || item === null)
    return simples
      ? valor.map(item => textoDoValor(campo, item, emQuantias)).join(', ')
      : `${valor.length} ${valor.length === 1 ? 'item' : 'itens'}`
  }
  const partes: string[] = []
  let tamanho = 0
  for (const [dentro, v] of Object.entries(valor)) {
    // Tested before adding, so the text may pass the limit by one part; textoDoValor makes the
    // final cut.
    if (tamanho > MAIOR_TEXTO) break
    if (vazio(v) || ignoradoNaComparacao(dentro)) continue
    // Only the inner key is passed on, so emQuantias must carry the fact that an outer map holds
    // amounts.
    const parte = `${rotuloDoCampo(dentro)}: ${textoDoValor(dentro, v, emQuantias)}`
    tamanho += parte.length
    partes.push(parte)
  }
  return partes.join('; ') || '—'
}

/** O valor guardado como a pessoa o lê. */
export function textoDoValor(campo: string, valor: unknown, noMapa = false): string {
  const emQuantias = noMapa || campo.split('.').some(parte => MAPAS_DE_QUANTIAS.has(parte))
  if (vazio(valor)) return '—'
  // Comes after the empty test, so setting or clearing a secret still shows as a change, and
  // before any formatting, so its type and length stay hidden.
  if (SEGREDO.test(campo)) return '••••'
  if (typeof valor === 'boolean') return valor ? 'Sim' : 'Não'
  // Must precede the general number case, which would write 2024 as "2.024".
  if (typeof valor === 'number' && ANO.test(campo)) return String(valor)
  // Inside a map of amounts numbers go through formatarCentavos, except for names ending in Pct:
  // 10 in "valores.descontoPct" stays "10".
  if (typeof valor === 'number')
    return /centavos$/i.test(campo) || (emQuantias && !/Pct$/.test(campo))
      ? formatarCentavos(valor)
      : valor.toLocaleString('pt-BR')
  const texto = typeof valor === 'object' ? textoDeObjeto(campo, valor as object, emQuantias) : String(valor)
  // Checked before the length cut, otherwise an embedded file would show 300 characters of its
  // content.
  if (texto.startsWith('data:')) return '(arquivo)'
  if (texto.length > MAIOR_TEXTO) return `${texto.slice(0, MAIOR_TEXTO)}…`
  return ehDiaIso(texto) ? diaBr(texto) : texto
}
