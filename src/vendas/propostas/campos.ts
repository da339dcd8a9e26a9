import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { DadosDoDocumento, MarcaDaProposta } from './tipos'

export interface CampoDeSubstituicao {
  chave: string
  rotulo: string
  exemplo: string
}

/** O que um texto da proposta pode citar como {{chave}}. */
export const CAMPOS_DE_SUBSTITUICAO: readonly CampoDeSubstituicao[] = [
  { chave: 'empresa', rotulo: 'Nome da empresa', exemplo: 'Atalaia Serviços' },
  { chave: 'cliente', rotulo: 'Nome do cliente', exemplo: 'Condomínio Jardim das Acácias' },
  { chave: 'numero', rotulo: 'Número da proposta', exemplo: '2026/0041' },
  { chave: 'local', rotulo: 'Local do serviço', exemplo: 'Barra da Tijuca' },
  { chave: 'supervisor', rotulo: 'Supervisor do contrato', exemplo: 'Marcos Teixeira' },
  { chave: 'validade.dias', rotulo: 'Validade em dias', exemplo: '60' },
  { chave: 'validade.data', rotulo: 'Válida até', exemplo: '22/11/2026' },
  { chave: 'prazo.meses', rotulo: 'Prazo do contrato (meses)', exemplo: '12' },
  { chave: 'convencao', rotulo: 'Convenção coletiva', exemplo: 'CCT Vigilantes RJ 2026' },
  { chave: 'convencao.database', rotulo: 'Data-base da convenção', exemplo: '1º de março' },
  { chave: 'emissao', rotulo: 'Data da proposta', exemplo: '23/09/2026' },
  { chave: 'dias.implantacao', rotulo: 'Dias de acompanhamento na implantação', exemplo: '15' },
  { chave: 'dia.relatorio', rotulo: 'Dia do mês do relatório', exemplo: '5' },
  { chave: 'portal', rotulo: 'Endereço do portal do cliente', exemplo: 'portal.atalaia.com.br' },
  {
    chave: 'abertura',
    rotulo: 'Frase de abertura (a do vendedor)',
    exemplo: 'Depois da visita de quinta, ajustei a portaria da torre B.',
  },
  { chave: 'telefone', rotulo: 'Telefone do supervisor', exemplo: '(21) 99999-0000' },
  { chave: 'assinante', rotulo: 'Quem assina', exemplo: 'Helena Prado' },
  { chave: 'assinante.cargo', rotulo: 'Cargo de quem assina', exemplo: 'Diretor comercial' },
]

const porChave: ReadonlyMap<string, CampoDeSubstituicao> = new Map(
  CAMPOS_DE_SUBSTITUICAO.map(campo => [campo.chave, campo]),
)

export const campoDeSubstituicao = (chave: unknown): CampoDeSubstituicao | undefined => porChave.get(String(chave))

const CAMPO = /\{\{\s*([\p{L}.]+)\s*\}\}/gu

/** Troca cada {{chave}} pelo valor dela; a que não é um campo some do texto. */
export function preencherCampos(texto: string, valores: Readonly<Record<string, string>>): string {
  const preencher = (trecho: string) =>
    trecho.replace(CAMPO, (_, escrita: string) => {
      const chave = escrita.toLowerCase()
      return (porChave.has(chave) && valores[chave]) || ''
    })
  // O negrito que fica sem nada dentro deixaria os asteriscos à vista do cliente.
  return preencher(
    texto.replace(/\*\*([^*\r\n]+)\*\*/g, (escrito, dentro: string) => (preencher(dentro) ? escrito : '')),
  )
}

export const camposDesconhecidos = (texto: string): string[] => [
  ...new Set([...texto.matchAll(CAMPO)].map(([, chave]) => chave!).filter(chave => !porChave.has(chave.toLowerCase()))),
]

const DIAS_DE_IMPLANTACAO = '15'
const DIA_DO_RELATORIO = '5'

/** O último dia em que a proposta vale; "" sem o dia em que foi emitida. */
export const validaAte = ({ emitidaEm, validadeDias }: Pick<DadosDoDocumento, 'emitidaEm' | 'validadeDias'>): string =>
  ehDiaIso(emitidaEm) ? somarDias(emitidaEm, validadeDias) : ''

/** Nulo no computador do servidor, ou pelo número dele: dali, o cliente não abre nada. */
export const hostPublico = (host: string | undefined): string | null =>
  host && !/^(localhost|[\d.]+|\[.*\])(:\d+)?$/.test(host) ? host : null

/** O texto de cada campo nesta proposta. Sem o portal da empresa, vale o endereço em que a página está. */
export function valoresDosCampos(
  dados: DadosDoDocumento,
  marca: Pick<MarcaDaProposta, 'empresa'>,
): Record<string, string> {
  const { supervisor, convencao, assinante, prazoContratoMeses, portal } = dados
  return {
    empresa: marca.empresa,
    cliente: dados.clienteNome,
    numero: dados.numero,
    local: dados.local ?? '',
    supervisor: supervisor?.nome ?? '',
    telefone: supervisor?.telefone ?? '',
    'validade.dias': String(dados.validadeDias),
    'validade.data': diaBr(validaAte(dados)),
    'prazo.meses': prazoContratoMeses ? String(prazoContratoMeses) : '',
    convencao: convencao?.nome ?? '',
    'convencao.database': convencao?.dataBase ?? '',
    emissao: ehDiaIso(dados.emitidaEm) ? diaBr(dados.emitidaEm) : '',
    'dias.implantacao': DIAS_DE_IMPLANTACAO,
    'dia.relatorio': DIA_DO_RELATORIO,
    portal: portal?.trim() || hostPublico(globalThis.location?.host) || 'nosso portal',
    abertura: dados.abertura ?? '',
    assinante: assinante?.nome ?? '',
    'assinante.cargo': assinante?.cargo ?? '',
  }
}
