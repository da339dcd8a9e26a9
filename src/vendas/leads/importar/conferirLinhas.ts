import { diaDaCelula, valorDaCelula } from '@/cadastro/importacao/camposDaPlanilha'
import type { Dia } from '@/data/calendario/dias'
import { cnpjValido, cpfValido, formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { type ClienteNoCrm, type Duplicata, IndiceDeDuplicatas } from '../duplicatas'
import type { ContatoDaOportunidade, Oportunidade } from '../tipos'
import { CAMPOS_DA_IMPORTACAO, type CampoDaImportacao, type LinhaDaPlanilha, type MapaDasColunas } from './colunas'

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

const COM_CENTAVOS = /^(?:\d{1,3}(?:\.\d{3})+|\d+),\d{1,2}$/
const SO_REAIS = /^\d{1,3}(?:\.\d{3})+$/
const COM_PONTO = /^\d+(?:\.\d{1,2})?$/

/** Os centavos de "R$ 1.234,56", "1.234" ou "1234.5"; nulo quando não se sabe o que a vírgula separa. */
export function lerValorEmReais(texto: string): number | null {
  const limpo = texto.replace(/r\$|\s/gi, '')
  const decimal = COM_CENTAVOS.test(limpo)
    ? limpo.replaceAll('.', '').replace(',', '.')
    : SO_REAIS.test(limpo)
      ? limpo.replaceAll('.', '')
      : limpo
  return COM_PONTO.test(decimal) ? Math.round(Number(decimal) * 100) : null
}

function lerDocumento(texto: string): string {
  if (cnpjValido(texto)) return formatarCnpj(texto)
  return cpfValido(texto) ? formatarCpf(texto) : ''
}

function preenchidos<Campo extends string>(campos: Record<Campo, string>): Partial<Record<Campo, string>> {
  const escritos: Partial<Record<Campo, string>> = {}
  for (const campo in campos) if (campos[campo]) escritos[campo] = campos[campo]
  return escritos
}

type Celulas = Record<CampoDaImportacao, string>

const CAMPOS = Object.keys(CAMPOS_DA_IMPORTACAO) as CampoDaImportacao[]

function celulasPorCampo(celulas: readonly string[], mapa: MapaDasColunas): Celulas {
  const lidas = {} as Celulas
  for (const campo of CAMPOS) lidas[campo] = celulas[mapa[campo] ?? -1] ?? ''
  return lidas
}

function contatoDaLinha({ contato, telefone, email }: Celulas): ContatoDaOportunidade[] {
  if (!contato && !telefone && !email) return []
  return [{ id: 'contato-1', nome: contato, ...preenchidos({ telefone, email: email.toLowerCase() }), principal: true }]
}

function lerLinha(celulas: Celulas, dia: Dia): { lead: LeadDaPlanilha; erros: string[] } {
  const { nome, observacao } = celulas
  const cnpj = lerDocumento(celulas.cnpj)
  const valor = celulas.valor ? lerValorEmReais(celulas.valor) : null
  const vencimento = diaDaCelula(celulas.vencimentoContratoAtual)
  const servicos = celulas.servicos.split(/[,;/|\n]/).flatMap(servico => servico.trim() || [])
  const contatos = contatoDaLinha(celulas)
  const erros = [
    !nome && 'Sem o nome da empresa',
    celulas.cnpj && !cnpj && `CNPJ inválido: "${celulas.cnpj}" (confira os 14 dígitos)`,
    celulas.valor && valor === null && `Valor ilegível: "${celulas.valor}" (use 1.234,56)`,
    celulas.vencimentoContratoAtual &&
      !vencimento &&
      `Data de vencimento ilegível: "${celulas.vencimentoContratoAtual}" (use dd/mm/aaaa)`,
  ].filter(erro => !!erro) as string[]
  const lead: LeadDaPlanilha = {
    nome,
    etapa: 'Lead',
    ...preenchidos({
      cnpj,
      contato: celulas.contato,
      telefone: celulas.telefone,
      cidade: celulas.cidade,
      uf: String(valorDaCelula('uf', celulas.uf)),
      origem: celulas.origem,
      segmento: celulas.segmento,
      fornecedorAtual: celulas.fornecedorAtual,
      vencimentoContratoAtual: vencimento,
    }),
    ...(valor && { valorEstimadoCentavos: valor }),
    ...(contatos.length && { contatos }),
    ...(servicos.length && { servicos }),
    abertoEm: dia,
    eventos: [{ etapa: 'Lead', em: dia }],
    ...(observacao && { atividades: [{ id: 'importacao-obs', tipo: 'Anotação', texto: observacao, em: dia }] }),
  }
  return { lead, erros }
}

const DA_PLANILHA = 'linha:'

function motivoDaDuplicata({ tipo, id, nome, motivo, etapa }: Duplicata): string {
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
    if (erros.length) return { numero, lead, estado: 'erro', motivo: erros.join('; ') }
    const [repetida] = indice.procurar(lead)
    if (repetida)
      return { numero, lead, estado: 'duplicado', motivo: motivoDaDuplicata(repetida), duplicadoDe: repetida.id }
    indice.incluirLead({ ...lead, id: `${DA_PLANILHA}${numero}` })
    return { numero, lead, estado: 'novo', motivo: '' }
  })
}
