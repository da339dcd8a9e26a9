import { MarcaDeEscrita } from '../../../nuvem/comum/valores'
import { ehDiaIso } from '../calendario/dias'
import { dataHoraBr, diaBr } from '../calendario/textos'
import { formatarCentavos } from '../texto/dinheiro'

/** Os campos que o nome, separado em palavras, não diz bem. */
const ROTULOS: Readonly<Record<string, string>> = {
  acoes: 'Ações',
  adiantamentoQuinzenalPct: 'Adiantamento quinzenal (%)',
  admissao: 'Admissão',
  agencia: 'Agência',
  apelido: 'Apelido',
  ativo: 'Ativo',
  categoria: 'Categoria',
  celular: 'Celular',
  cep: 'CEP',
  clienteId: 'Cliente',
  cnpj: 'CNPJ',
  cnvNumero: 'Número da CNV',
  cnvValidade: 'Validade da CNV',
  competencia: 'Competência',
  contratoId: 'Contrato',
  cpf: 'CPF',
  dataFim: 'Data do fim',
  dataInicio: 'Data do início',
  dataNasc: 'Data de nascimento',
  descricao: 'Descrição',
  desligamentoEm: 'Último dia trabalhado',
  diasDoAtestado: 'Dias',
  email: 'E-mail',
  empresaId: 'Empresa',
  endereco: 'Endereço',
  enderecoPartes: 'Endereço em partes',
  escalados: 'Equipe',
  disponiveis: 'Disponíveis',
  funcao: 'Função',
  funcionarioId: 'Colaborador',
  gruposIds: 'Grupos',
  horaFim: 'Hora do fim',
  horaInicio: 'Hora do início',
  inicio: 'Início',
  logoDataUrl: 'Logotipo',
  matricula: 'Matrícula',
  municipio: 'Município',
  nomeMae: 'Nome da mãe',
  nomePai: 'Nome do pai',
  numero: 'Número',
  observacao: 'Observação',
  observacoes: 'Observações',
  permissoes: 'Permissões',
  pis: 'PIS',
  postoId: 'Posto',
  razaoSocial: 'Razão social',
  responsavelId: 'Responsável',
  rg: 'RG',
  role: 'Nível de acesso',
  salarioCentavos: 'Salário',
  situacao: 'Situação',
  status: 'Situação',
  tel: 'Telefone',
  titulo: 'Título',
  uf: 'UF',
  usaVA: 'Usa vale-alimentação',
  usaVR: 'Usa vale-refeição',
  usaVT: 'Usa vale-transporte',
  valorCentavos: 'Valor',
  vinculo: 'Vínculo',
}

const DE_CONTROLE: ReadonlySet<string> = new Set([
  'id',
  'uid',
  'criadoEm',
  'atualizadoEm',
  'criadoPor',
  'atualizadoPor',
  'demo',
  'versao',
])
const INTERNO = /^_|(Id|Ids|Uid|Uids|Hash|Url|Path)$/

const temRotulo = (campo: string) => Object.hasOwn(ROTULOS, campo)

/** Carimbos e ligações técnicas que ninguém mudou de propósito; os que têm rótulo contam. */
export const ignoradoNaComparacao = (campo: string): boolean =>
  DE_CONTROLE.has(campo) || (INTERNO.test(campo) && !temRotulo(campo))

/** "cursoEscoltaValidade" vira "Curso escolta validade"; "endereco.cidade", "Endereço: cidade". */
export function rotuloDoCampo(campo: string): string {
  if (temRotulo(campo)) return ROTULOS[campo]!
  const [mapa, ...dentro] = campo.split('.')
  if (dentro.length) return `${rotuloDoCampo(mapa!)}: ${rotuloDoCampo(dentro.join('.')).toLowerCase()}`
  const emPalavras = campo
    .replace(/Centavos$/, '')
    .replace(/[_-]+/g, ' ')
    .replace(/([a-z0-9])([A-Z])/g, (_, fim: string, comeco: string) => `${fim} ${comeco.toLowerCase()}`)
    .trim()
  return emPalavras ? emPalavras[0]!.toUpperCase() + emPalavras.slice(1) : campo
}

const SEGREDO = /senha|token|segredo|secret|certificado|chaveprivada/i
const MAIOR_TEXTO = 300

const vazio = (valor: unknown): boolean => valor === null || valor === undefined || valor === ''

function textoDeObjeto(campo: string, valor: object): string {
  if (valor instanceof MarcaDeEscrita) return valor.marca.$m === 'apagar' ? '—' : '(calculado ao gravar)'
  if (valor instanceof Date || 'toMillis' in valor || '$i' in valor) return dataHoraBr('$i' in valor ? valor.$i : valor)
  if (Array.isArray(valor)) {
    if (!valor.length) return '—'
    const simples = valor.length <= 20 && valor.every(item => typeof item !== 'object' || item === null)
    return simples ? valor.map(item => textoDoValor(campo, item)).join(', ') : `${valor.length} itens`
  }
  return (
    Object.entries(valor)
      .filter(([dentro, v]) => !vazio(v) && !ignoradoNaComparacao(dentro))
      .map(([dentro, v]) => `${rotuloDoCampo(dentro)}: ${textoDoValor(dentro, v)}`)
      .join('; ') || '—'
  )
}

/** O valor guardado como a pessoa o lê. */
export function textoDoValor(campo: string, valor: unknown): string {
  if (vazio(valor)) return '—'
  if (SEGREDO.test(campo)) return '••••'
  if (typeof valor === 'boolean') return valor ? 'Sim' : 'Não'
  if (typeof valor === 'number')
    return /centavos$/i.test(campo) ? formatarCentavos(valor) : valor.toLocaleString('pt-BR')
  const texto = typeof valor === 'object' ? textoDeObjeto(campo, valor as object) : String(valor)
  if (texto.startsWith('data:')) return '(arquivo)'
  if (texto.length > MAIOR_TEXTO) return `${texto.slice(0, MAIOR_TEXTO)}…`
  return ehDiaIso(texto) ? diaBr(texto) : texto
}
