/*
 * Holds the catalogue of fields filled without asking anyone, and tells them apart from fields
 * that answer a model's own questions. CATALOGO is the one source: the key type, the flat list and
 * the lookup map derive from it, so a field added there reaches all three. Lookups try the
 * catalogue first and the questions second, so a catalogue key wins over a question that shares
 * its first word.
 */
import type { AlvoDoModelo, PerguntaDoModelo } from '../modelo'

/**
 * These names are both the groups of the catalogue and the text rotuloDoCampo puts before the
 * colon.
 */
export type FonteDoCampo = 'Empresa' | 'Colaborador' | 'Cliente' | 'Posto' | 'Contrato' | 'Data e número'

/**
 * Sources listed for each target, the target's own first where it has one. The reach goes one way:
 * a colaborador model also gets Posto and Cliente, but a cliente model gets neither Colaborador
 * nor Posto. Record requires an entry for every target.
 */
export const fontesPorAlvo: Readonly<Record<AlvoDoModelo, readonly FonteDoCampo[]>> = {
  nenhum: ['Empresa', 'Data e número'],
  colaborador: ['Colaborador', 'Posto', 'Cliente', 'Empresa', 'Data e número'],
  cliente: ['Cliente', 'Empresa', 'Data e número'],
  posto: ['Posto', 'Cliente', 'Empresa', 'Data e número'],
  contrato: ['Contrato', 'Cliente', 'Empresa', 'Data e número'],
}

/**
 * Each key leads to its label and an example. The const assertion keeps the literal keys that
 * ChaveAutomatica is built from, while satisfies checks that no source is absent and that each
 * entry is a pair. Keys must be lower case, because keys found in a text are lowercased before
 * they are looked up.
 */
const CATALOGO = {
  Empresa: {
    'empresa.nome': ['Razão social', 'Alfa Serviços Ltda.'],
    'empresa.cnpj': ['CNPJ', '12.345.678/0001-95'],
    'empresa.endereco': ['Endereço', 'Rua da Quitanda, 50, Centro, Rio de Janeiro - RJ'],
    'empresa.cidade': ['Cidade', 'Rio de Janeiro'],
    'empresa.telefone': ['Telefone', '(21) 3333-4444'],
    'empresa.email': ['E-mail', 'contato@alfa.example'],
  },
  Colaborador: {
    'colaborador.nome': ['Nome', 'Ana Souza Lima'],
    'colaborador.primeiro_nome': ['Primeiro nome', 'Ana'],
    'colaborador.cpf': ['CPF', '529.982.247-25'],
    'colaborador.rg': ['RG', '12.345.678-9 DETRAN/RJ'],
    'colaborador.matricula': ['Matrícula', '1024'],
    'colaborador.cargo': ['Cargo', 'Vigilante'],
    'colaborador.setor': ['Setor', 'Operacional'],
    'colaborador.admissao': ['Admissão', '02/03/2024'],
    'colaborador.admissao_extenso': ['Admissão por extenso', '2 de março de 2024'],
    'colaborador.desligamento': ['Desligamento', '10/12/2026'],
    'colaborador.nascimento': ['Nascimento', '15/08/1990'],
    'colaborador.estado_civil': ['Estado civil', 'Casada'],
    'colaborador.pis': ['PIS', '120.12345.67-8'],
    'colaborador.endereco': ['Endereço', 'Rua das Flores, 12, Tijuca, Rio de Janeiro - RJ, CEP 20520-000'],
    'colaborador.telefone': ['Telefone', '(21) 99999-1234'],
    'colaborador.email': ['E-mail', 'ana@exemplo.example'],
    'colaborador.salario': ['Salário', 'R$ 2.350,00'],
    'colaborador.salario_extenso': ['Salário por extenso', 'dois mil trezentos e cinquenta reais'],
    'colaborador.cnv': ['CNV', '123456'],
  },
  Cliente: {
    'cliente.nome': ['Nome', 'Condomínio Vista Verde'],
    'cliente.documento': ['CNPJ ou CPF', '98.765.432/0001-98'],
    'cliente.endereco': ['Endereço', 'Avenida Central, 900, Barra da Tijuca, Rio de Janeiro - RJ, CEP 22640-100'],
    'cliente.contato': ['Pessoa de contato', 'Carlos Pereira'],
    'cliente.contato_cargo': ['Cargo do contato', 'Síndico'],
    'cliente.telefone': ['Telefone', '(21) 2222-1111'],
    'cliente.email': ['E-mail', 'sindico@vistaverde.example'],
  },
  Posto: {
    'posto.nome': ['Nome', 'Portaria principal'],
    'posto.cidade': ['Cidade', 'Rio de Janeiro - RJ'],
  },
  Contrato: {
    'contrato.numero': ['Número', '2026/014'],
    'contrato.descricao': ['Descrição', 'Vigilância e portaria'],
    'contrato.valor': ['Valor mensal', 'R$ 48.500,00'],
    'contrato.valor_extenso': ['Valor mensal por extenso', 'quarenta e oito mil e quinhentos reais'],
    'contrato.vencimento': ['Dia do vencimento', '10'],
    'contrato.inicio': ['Início', '01/02/2026'],
    'contrato.fim': ['Fim', '31/01/2027'],
    'contrato.reajuste': ['Índice de reajuste', 'IPCA'],
    'contrato.efetivo': ['Efetivo', '4 Vigilante, 2 Porteiro'],
    'contrato.enderecos': ['Endereços', 'Avenida Central, 900, Barra da Tijuca, Rio de Janeiro - RJ'],
  },
  'Data e número': {
    hoje: ['Data de hoje', '15/12/2026'],
    'hoje.extenso': ['Data de hoje por extenso', '15 de dezembro de 2026'],
    'hoje.ano': ['Ano', '2026'],
    'documento.numero': ['Número do documento', '128'],
    'documento.emissor': ['Quem emite', 'Marina Costa'],
  },
} as const satisfies Record<FonteDoCampo, Record<string, readonly [rotulo: string, exemplo: string]>>

/**
 * Taking keyof of a union gives just the keys common to its members, and these groups share none.
 * The conditional type distributes over the union and takes the keys of each group separately, so
 * the result joins them all.
 */
type Chaves<F> = F extends unknown ? keyof F : never
export type ChaveAutomatica = Chaves<(typeof CATALOGO)[FonteDoCampo]>

export interface CampoAutomatico {
  chave: ChaveAutomatica
  rotulo: string
  fonte: FonteDoCampo
  exemplo: string
}

/** O que o sistema preenche sozinho, dos cadastros. */
export const camposAutomaticos: readonly CampoAutomatico[] = Object.entries(CATALOGO).flatMap(([fonte, campos]) =>
  Object.entries(campos as Record<string, readonly [string, string]>).map(([chave, [rotulo, exemplo]]) => ({
    chave: chave as ChaveAutomatica,
    rotulo,
    fonte: fonte as FonteDoCampo,
    exemplo,
  })),
)

/**
 * Keys must be unique across the whole catalogue, not just within a group: on a repeated key the
 * Map would keep the later field and lose the earlier one.
 */
const porChave = new Map<string, CampoAutomatico>(camposAutomaticos.map(campo => [campo.chave, campo]))

export const campoAutomatico = (chave: string): CampoAutomatico | undefined => porChave.get(chave)

/** "valor.extenso" é da pergunta "valor". */
const comecoDaChave = (chave: string): string => chave.split('.', 1)[0]!

/** A pergunta a que o campo responde; um do catálogo nunca é dela, ainda que comece pela mesma palavra. */
export const perguntaDoCampo = (chave: string, perguntas: readonly PerguntaDoModelo[]): PerguntaDoModelo | undefined =>
  porChave.has(chave) ? undefined : perguntas.find(pergunta => pergunta.chave === comecoDaChave(chave))

/**
 * With a question "valor" labelled "Valor", "empresa.cnpj" gives "Empresa: CNPJ", "valor" gives
 * "Valor" and "valor.extenso" gives "Valor por extenso". A key that matches nothing, or one with
 * another suffix such as "valor.total", comes back unchanged.
 */
export function rotuloDoCampo(chave: string, perguntas: readonly PerguntaDoModelo[]): string {
  const automatico = porChave.get(chave)
  if (automatico) return `${automatico.fonte}: ${automatico.rotulo}`
  const pergunta = perguntaDoCampo(chave, perguntas)
  if (pergunta && chave === pergunta.chave) return pergunta.rotulo
  return pergunta && chave === `${pergunta.chave}.extenso` ? `${pergunta.rotulo} por extenso` : chave
}
