import type { Funcao } from '@nuvem/servidor/funcoes/funcao'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { z } from 'zod'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import type { Registros } from './verdade'

type Modulos = Record<string, () => Promise<{ default: Funcao }>>
const FUNCOES = import.meta.glob('/src/*/**/*.funcao.ts') as Modulos
const ACOES = import.meta.glob('/src/*/**/*.acao.ts') as Modulos
const ACESSOS = import.meta.glob<{ acesso: object }>('/src/*/acesso.ts', { eager: true })

/** A função por onde se chega às ações de cada sala. */
const POR_ONDE: Readonly<Record<string, string>> = {
  almoxarifado: 'almoxarifadoAcao',
  assinaturas: 'assinaturaAcao',
  afastamentos: 'esocialAcao',
  convencoes: 'esocialAcao',
  esocial: 'esocialAcao',
  rondas: 'escoltaAcao',
}

/** O que uma entrada aceita, como o diz o esquema dela. */
interface Forma
  extends Partial<Record<'minItems' | 'maxItems' | 'minLength' | 'maxLength' | 'minimum' | 'maximum', number>> {
  type?: string
  const?: unknown
  enum?: unknown[]
  anyOf?: Forma[]
  oneOf?: Forma[]
  allOf?: Forma[]
  properties?: Record<string, Forma>
  required?: string[]
  items?: Forma
  pattern?: string
}

export interface Porta {
  sala: string
  funcao: string
  acao?: string
  forma: Forma
}

const nomeDe = (arquivo: string) => arquivo.slice(arquivo.lastIndexOf('/') + 1).split('.', 1)[0]!
const salaDe = (arquivo: string) => arquivo.split('/')[2]!
const formaDe = ({ entrada }: Pick<Funcao, 'entrada'>) =>
  z.toJSONSchema(entrada, { io: 'input', unrepresentable: 'any' }) as Forma

/** Tudo o que uma página de quem entrou pode pedir ao servidor. */
export async function todasAsPortas(): Promise<Porta[]> {
  const portas: Porta[] = []
  for (const [arquivo, carregar] of Object.entries(FUNCOES)) {
    const { default: funcao } = await carregar()
    const nome = nomeDe(arquivo)
    if (funcao.especie === 'funcao' && funcao.quem && !Object.values(POR_ONDE).includes(nome))
      portas.push({ sala: salaDe(arquivo), funcao: nome, forma: formaDe(funcao) })
  }
  for (const [arquivo, carregar] of Object.entries(ACOES)) {
    const sala = salaDe(arquivo)
    portas.push({ sala, funcao: POR_ONDE[sala]!, acao: nomeDe(arquivo), forma: formaDe((await carregar()).default) })
  }
  return portas
}

/** O que se escreve num campo, pelo nome dele. */
const ESCREVE_SE: readonly (readonly [RegExp, string])[] = [
  [/^(orgId|ambiente)$/, AMBIENTE_DE_TESTE],
  [/^(motivo|observacao|texto|justificativa|mensagem|descricao|resposta)/i, 'Assim se combinou com todos no posto'],
  [/(ISO|^em|Em)$/, '2026-11-17T12:00:00.000Z'],
  [/^cpf/i, '52998224725'],
  [/^cnpj/i, '11222333000181'],
  [/^(hora|entrada|saida)/i, '08:00'],
  [/email|^para$/i, 'alguem@exemplo.example'],
  [/^(mes|competencia|perApur)/i, '2026-10'],
  [/^(de|ate|dia|data|inicio|fim|pagamento|vencimento)|Em$/i, '2026-11-10'],
]
const OUTROS_TEXTOS = ['Um texto comum', '2026-11', '2026-11-10', '08:00', '2026', '12345678', 'a'.repeat(64)]

/** De que coleção é o id que um campo pede, quando o nome dele não o diz. */
const CITAM: Readonly<Record<string, string>> = {
  ...{ pessoa: 'funcionarios', ficha: 'funcionarios', funcionario: 'funcionarios', casa: 'eventos_locais' },
  ...{ empresa: 'empresas', cliente: 'clientes', posto: 'postos', evento: 'eventos', presenca: 'eventos_presencas' },
  ...{ conta: 'contas_financeiras', item: 'almox_itens', pedido: 'beneficios_pedidos' },
}

/** Um pedido na forma certa, com ids que existem: seus e alheios. */
export function sortearPedido(sorte: Sorteio, registros: Registros, { sala, acao, forma }: Porta): object {
  const daSala = Object.keys(ACESSOS[`/src/${sala}/acesso.ts`]?.acesso ?? {}).filter(um => registros.get(um)?.size)

  function umId(campo: string): string[] {
    const nome = campo.replace(/(Ids?|s)$/, '').toLowerCase()
    const citada = CITAM[nome] ?? [...registros.keys()].find(colecao => nome.length > 3 && colecao.startsWith(nome))
    const colecao = citada ?? (/ids?$|alvo/i.test(campo) && daSala.length ? sorte.um(daSala) : '')
    const ids = [...(registros.get(colecao)?.keys() ?? [])]
    return ids.length ? [sorte.um(ids)] : []
  }

  function umTexto({ pattern = '', minLength = 0, maxLength = 1_000 }: Forma, campo: string): string {
    const pelonome = ESCREVE_SE.flatMap(([nome, texto]) => (nome.test(campo) ? texto : []))
    const regra = new RegExp(pattern, 'u')
    const cabe = (texto: string) => texto.length >= minLength && texto.length <= maxLength && regra.test(texto)
    return [...umId(campo), ...pelonome, ...OUTROS_TEXTOS].find(cabe) ?? sorte.digitos(Math.max(8, minLength))
  }

  function valor(pedida: Forma, campo: string): unknown {
    const { type, properties = {}, required, items, minItems = 0, maxItems = 2, minimum = 0, maximum = 1_000 } = pedida
    if ('const' in pedida) return pedida.const
    if (pedida.enum) return sorte.um(pedida.enum)
    const opcoes = pedida.anyOf ?? pedida.oneOf
    if (opcoes) return valor(sorte.um(opcoes), campo)
    if (pedida.allOf) return Object.assign({}, ...pedida.allOf.map(parte => valor(parte, campo)))
    if (type === 'object')
      return Object.fromEntries(
        Object.entries(properties).flatMap(([nome, dele]) =>
          required?.includes(nome) || sorte.chance(0.4) ? [[nome, valor(dele, nome)]] : [],
        ),
      )
    if (type === 'array')
      return Array.from({ length: Math.max(minItems, Math.min(maxItems, sorte.inteiro(1, 2))) }, () =>
        valor(items ?? {}, campo),
      )
    if (type === 'string') return umTexto(pedida, campo)
    if (type === 'integer' || type === 'number') return Math.max(minimum, Math.min(maximum, sorte.inteiro(1, 1_000)))
    if (type === 'boolean') return sorte.chance(0.6)
    return type === 'null' ? null : (umId(campo)[0] ?? {})
  }

  const pedido = valor(forma, '') as object
  if (!acao) return pedido
  return { ...(sala === 'assinaturas' && { id: umId('assinaturas')[0] }), ...pedido, acao }
}
