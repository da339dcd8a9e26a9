/*
 * Decides what importing would do with each spreadsheet row. The column map picks the cells,
 * `lerLinha` turns them into a lead plus a list of errors, and an index of known leads and clients
 * tells whether the lead is a repeat. Errors are settled before duplicates, and a new row joins
 * the index, so the order of the rows matters: of two equal rows, the first enters and the second
 * repeats it.
 */
import type { ContatoDaOportunidade, Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { diaDaCelula, valorDaCelula } from '@/cadastro/importacao/camposDaPlanilha'
import type { Dia } from '@/data/calendario/dias'
import { ufPeloNome } from '@/data/endereco/ufs'
import { type ClienteNoCrm, type Duplicata, IndiceDeDuplicatas, lerDocumento } from '../duplicatas'
import { CAMPOS_DA_IMPORTACAO, type CampoDaImportacao, type LinhaDaPlanilha, type MapaDasColunas } from './colunas'

/**
 * Has no id yet: the check lends it a "linha:" one for the index, and the import derives the final
 * one from the content.
 */
export type LeadDaPlanilha = Omit<Oportunidade, 'id'>

export interface LinhaConferida {
  numero: number
  lead: LeadDaPlanilha
  estado: 'novo' | 'duplicado' | 'erro'
  /** Vazio numa linha nova. */
  motivo: string
  /** O lead ou o cliente que a linha repete; "linha:7" para outra linha da planilha. */
  duplicadoDe?: string
}

/**
 * Accepts "1.234,56" and "12,5", but not "12,345", where the comma could be separating thousands.
 */
const COM_CENTAVOS = /^(?:\d{1,3}(?:\.\d{3})+|\d+),\d{1,2}$/
/**
 * Dots in groups of three are thousands, so "1.234" is 1234 reais.
 */
const SO_REAIS = /^\d{1,3}(?:\.\d{3})+$/
const COM_PONTO = /^\d+(?:\.\d{1,2})?$/

/** Os centavos de "R$ 1.234,56", "1.234" ou "1234.5"; nulo quando não se sabe o que a vírgula separa. */
export function lerValorEmReais(texto: string): number | null {
  const limpo = texto.replace(/r\$|\s/gi, '')
  // "R$ 1.234,56" arrives as "1.234,56", becomes "1234.56" and ends as 123456. Text that fits
  // neither Brazilian form goes on unchanged, and "1.23.4" or "-5" is then refused by the last
  // pattern.
  const decimal = COM_CENTAVOS.test(limpo)
    ? limpo.replaceAll('.', '').replace(',', '.')
    : SO_REAIS.test(limpo)
      ? limpo.replaceAll('.', '')
      : limpo
  // Rounds because the product may fall just short of the cent: 19.99 * 100 gives
  // 1998.9999999999998.
  return COM_PONTO.test(decimal) ? Math.round(Number(decimal) * 100) : null
}

type Escritos<Campos> = { [Campo in keyof Campos]?: Exclude<Campos[Campo], '' | null | undefined> }

/**
 * Leaves out the keys with a falsy value, so an empty cell adds no field to the lead. That
 * includes 0: a value of "0" is no error, but it is not written either.
 */
function preenchidos<Campos extends object>(campos: Campos): Escritos<Campos> {
  const escritos: Escritos<Campos> = {}
  for (const campo in campos) if (campos[campo]) escritos[campo] = campos[campo] as Escritos<Campos>[typeof campo]
  return escritos
}

type Celulas = Record<CampoDaImportacao, string>

const CAMPOS = Object.keys(CAMPOS_DA_IMPORTACAO) as CampoDaImportacao[]

function celulasPorCampo(celulas: readonly string[], mapa: MapaDasColunas): Celulas {
  const lidas = {} as Celulas
  // Position -1 does not exist in the row, so an unmapped field comes out as '', just like a cell
  // beyond the end of a short row.
  for (const campo of CAMPOS) lidas[campo] = celulas[mapa[campo] ?? -1] ?? ''
  return lidas
}

/**
 * One contact per row at most, hence the fixed id. The name stays even when empty, since a phone
 * or an e-mail is enough to make a contact.
 */
function contatosDaLinha({ contato, telefone, email }: Celulas): ContatoDaOportunidade[] | null {
  if (!contato && !telefone && !email) return null
  return [{ id: 'contato-1', nome: contato, ...preenchidos({ telefone, email: email.toLowerCase() }), principal: true }]
}

function servicosDaLinha({ servicos }: Celulas): string[] | null {
  if (!servicos) return null
  // Returning [] to `flatMap` drops the blank pieces: "Portaria / Limpeza" gives two services, and
  // a cell with only separators gives none.
  const lidos = servicos.split(/[,;/|\n]/).flatMap(servico => servico.trim() || [])
  return lidos.length ? lidos : null
}

/**
 * Text that was written but could not be read is an error; an empty cell is not. Errors accumulate
 * so that the person can correct the row in one go.
 */
function errosDaLinha(
  celulas: Celulas,
  { cnpj, valor, vencimento }: { cnpj: string; valor: number | null; vencimento: Dia },
) {
  const erros: string[] = []
  if (!celulas.nome) erros.push('Sem o nome da empresa')
  if (celulas.cnpj && !cnpj) erros.push(`CNPJ inválido: "${celulas.cnpj}" (confira os 14 dígitos)`)
  if (celulas.valor && valor === null) erros.push(`Valor ilegível: "${celulas.valor}" (use 1.234,56)`)
  if (celulas.vencimentoContratoAtual && !vencimento)
    erros.push(`Data de vencimento ilegível: "${celulas.vencimentoContratoAtual}" (use dd/mm/aaaa)`)
  return erros
}

/** Numa coluna de números, o CPF e o CNPJ perdem os zeros da frente. */
function comOsZeros(documento: string): string {
  // 1234567000195 has 13 digits and becomes 01234567000195. Eleven digits are already a full CPF
  // and stay as they are, as does a document with punctuation.
  if (/^\d{12,13}$/.test(documento)) return documento.padStart(14, '0')
  return /^\d{9,10}$/.test(documento) ? documento.padStart(11, '0') : documento
}

/**
 * Builds the lead even when there are errors, because the table still shows its name.
 */
function lerLinha(celulas: Celulas, dia: Dia): { lead: LeadDaPlanilha; erros: string[] } {
  const { nome, observacao } = celulas
  // A maioria das células de uma lista de prospects está vazia: nessas não há o que ler.
  const cnpj = celulas.cnpj && lerDocumento(comOsZeros(celulas.cnpj))
  const valor = celulas.valor ? lerValorEmReais(celulas.valor) : null
  const vencimento = celulas.vencimentoContratoAtual && diaDaCelula(celulas.vencimentoContratoAtual)
  const lead: LeadDaPlanilha = {
    nome,
    etapa: 'Lead',
    abertoEm: dia,
    eventos: [{ etapa: 'Lead', em: dia }],
    ...preenchidos({
      cnpj,
      contatos: contatosDaLinha(celulas),
      contato: celulas.contato,
      telefone: celulas.telefone,
      cidade: celulas.cidade,
      uf: celulas.uf && (ufPeloNome(celulas.uf) || String(valorDaCelula('uf', celulas.uf))),
      origem: celulas.origem,
      segmento: celulas.segmento,
      servicos: servicosDaLinha(celulas),
      valorEstimadoCentavos: valor,
      fornecedorAtual: celulas.fornecedorAtual,
      vencimentoContratoAtual: vencimento,
      atividades: observacao ? [{ id: 'importacao-obs', tipo: 'Anotação' as const, texto: observacao, em: dia }] : null,
    }),
  }
  return { lead, erros: errosDaLinha(celulas, { cnpj, valor, vencimento }) }
}

const DA_PLANILHA = 'linha:'

function motivoDaDuplicata({ tipo, id, nome, motivo, etapa }: Duplicata): string {
  // Tested first: an id lent to a row would otherwise be described as a lead already in the CRM.
  const quem = id.startsWith(DA_PLANILHA)
    ? `a linha ${id.slice(DA_PLANILHA.length)} desta planilha`
    : tipo === 'cliente'
      ? `o cliente "${nome}"`
      : `o lead "${nome}"${etapa ? ` (${etapa})` : ''}`
  return `Mesmo ${motivo === 'cnpj' ? 'CNPJ' : 'nome'} que ${quem}`
}

/** O que acontecerá com cada linha; nada se grava aqui. */
export function conferirLinhasDaImportacao(
  linhas: readonly LinhaDaPlanilha[],
  mapa: MapaDasColunas,
  leads: readonly Oportunidade[],
  clientes: readonly ClienteNoCrm[],
  dia: Dia,
): LinhaConferida[] {
  const indice = new IndiceDeDuplicatas(leads, clientes)
  return linhas.map(({ numero, celulas }): LinhaConferida => {
    const { lead, erros } = lerLinha(celulasPorCampo(celulas, mapa), dia)
    // Leaves before the index is touched, so a later row is never called a repeat of one that will
    // not enter.
    if (erros.length) return { numero, lead, estado: 'erro', motivo: erros.join('; ') }
    const [repetida] = indice.procurar(lead)
    if (repetida)
      return { numero, lead, estado: 'duplicado', motivo: motivoDaDuplicata(repetida), duplicadoDe: repetida.id }
    // Comes after the search, or the row would find itself.
    indice.incluirLead({ ...lead, id: `${DA_PLANILHA}${numero}` })
    return { numero, lead, estado: 'novo', motivo: '' }
  })
}
