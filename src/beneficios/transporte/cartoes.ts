import type { CartaoDeTransporte, TrechoDoTransporte } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { palavras } from '@/data/texto/basico'
import type { ModoDeTransporte, TarifaVt } from '../tipos'

interface SistemaDeCartao {
  id: CartaoDeTransporte['operadora']
  nome: string
  /** Em que a operadora reconhece a pessoa. */
  identificaPor: 'cartao' | 'cpf'
  /** O Bilhete Único Intermunicipal corre neste cartão. */
  bui?: true
}

export const SISTEMAS_DE_CARTAO: readonly SistemaDeCartao[] = [
  { id: 'riocard', nome: 'Riocard Mais', identificaPor: 'cartao', bui: true },
  { id: 'jae', nome: 'Jaé', identificaPor: 'cartao' },
  { id: 'outra', nome: 'Outro cartão', identificaPor: 'cpf' },
]

export const sistemaDeCartao = (id: string | null): SistemaDeCartao | undefined =>
  SISTEMAS_DE_CARTAO.find(sistema => sistema.id === id)

export const nomeDoSistema = (id: string | null): string => sistemaDeCartao(id)?.nome ?? id ?? 'sem cartão definido'

export const MODOS_DE_TRANSPORTE: Readonly<Record<ModoDeTransporte, string>> = {
  onibus: 'Ônibus',
  metro: 'Metrô',
  trem: 'Trem',
  barca: 'Barca',
  vlt: 'VLT',
  brt: 'BRT',
}

interface RegraDeCartao {
  id: string
  desde: Dia
  ate?: Dia
  uf: string
  /** Ausente, o estado inteiro. */
  municipio?: string
  /** Ausente, vale para as duas. */
  escopo?: 'municipal' | 'intermunicipal'
  modos: readonly ModoDeTransporte[]
  sistema: string
  /** Outro cartão que também se aceita, só para quem usa o programa. */
  tambemAceito?: readonly { sistema: string; programa: 'bui' }[]
  fonte: string
}

const RIO = { uf: 'RJ', municipio: 'Rio de Janeiro', escopo: 'municipal' } as const
const DO_MUNICIPIO: readonly ModoDeTransporte[] = ['onibus', 'brt', 'vlt']
const JAE_NO_MUNICIPIO: Dia = '2025-08-02'

/** Em que cartão se paga cada tarifa, lugar por lugar. */
const REGRAS_DE_CARTAO: readonly RegraDeCartao[] = [
  {
    id: 'rio-municipal-riocard',
    desde: '2010-11-06',
    ate: '2025-08-01',
    ...RIO,
    modos: DO_MUNICIPIO,
    sistema: 'riocard',
    fonte: 'até 01/08/2025 o transporte municipal do Rio se pagava no Riocard',
  },
  {
    id: 'rio-municipal-jae',
    desde: JAE_NO_MUNICIPIO,
    ...RIO,
    modos: DO_MUNICIPIO,
    sistema: 'jae',
    tambemAceito: [{ sistema: 'riocard', programa: 'bui' }],
    fonte: 'o transporte municipal do Rio se paga no Jaé; o Riocard, só para quem usa o Bilhete Único Intermunicipal',
  },
  {
    id: 'rj-riocard',
    desde: '2010-02-01',
    uf: 'RJ',
    escopo: 'intermunicipal',
    modos: ['onibus', 'metro', 'trem', 'barca'],
    sistema: 'riocard',
    fonte: 'o transporte intermunicipal do Rio de Janeiro se paga no Riocard',
  },
]

export interface SistemaDaTarifa {
  sistema: string | null
  tambem: readonly { sistema: string; programa: 'bui' }[]
  porque: string
}

const semSistema = (porque: string): SistemaDaTarifa => ({ sistema: null, tambem: [], porque })
const mesmoNome = (a: string | undefined, b: string | undefined): boolean =>
  palavras(a).join(' ') === palavras(b).join(' ')
const especificidade = ({ municipio, escopo }: RegraDeCartao): number => (municipio ? 2 : 0) + (escopo ? 1 : 0)

export function sistemaDaTarifa(
  tarifa: Pick<TarifaVt, 'sistema' | 'abrangencia' | 'modo'> | undefined,
  dia: Dia,
): SistemaDaTarifa {
  if (!tarifa) return semSistema('trecho sem tarifa da tabela')
  const escolhido = tarifa.sistema?.trim()
  if (escolhido) return { sistema: escolhido, tambem: [], porque: 'escolhido na tabela de tarifas' }
  const lugar = tarifa.abrangencia
  if (!lugar) return semSistema('a tarifa não diz onde vale (UF/município) nem o cartão')
  const candidatas = REGRAS_DE_CARTAO.filter(
    regra =>
      regra.desde <= dia &&
      (!regra.ate || dia <= regra.ate) &&
      mesmoNome(regra.uf, lugar.uf) &&
      (!regra.municipio || mesmoNome(regra.municipio, lugar.municipio)) &&
      (!regra.escopo || regra.escopo === lugar.escopo) &&
      regra.modos.includes(tarifa.modo),
  )
  const maior = Math.max(...candidatas.map(especificidade))
  const [regra, ...outras] = candidatas.filter(candidata => especificidade(candidata) === maior)
  if (!regra) return semSistema(`nenhuma regra de cartão para ${tarifa.modo} em ${lugar.municipio || lugar.uf}`)
  const sistemas = [...new Set([regra, ...outras].map(({ sistema }) => sistema))]
  return sistemas.length > 1
    ? semSistema(`o mapa de cartões é ambíguo aqui (${sistemas.map(nomeDoSistema).join(' ou ')})`)
    : { sistema: regra.sistema, tambem: regra.tambemAceito ?? [], porque: regra.fonte }
}

export function sistemaDoTrecho(
  { cartao, tarifaId, modo }: TrechoDoTransporte,
  tabela: readonly TarifaVt[],
  dia: Dia,
): SistemaDaTarifa {
  if (cartao) return { sistema: cartao, tambem: [], porque: 'escolhido na ficha' }
  if (!tarifaId) return semSistema('tarifa avulsa (fora da tabela)')
  return sistemaDaTarifa(tabela.find(({ id }) => id === tarifaId) ?? { modo }, dia)
}

export interface PendenciaDoCartao {
  sistema: string
  campo: 'ativo' | 'numero' | 'renda'
  texto: string
}

/** O que falta nos cartões da pessoa para os sistemas em que a rota se paga. */
export function pendenciasDosCartoes(
  cartoes: readonly CartaoDeTransporte[],
  sistemasUsados: readonly string[],
): PendenciaDoCartao[] {
  return sistemasUsados.flatMap((sistema): PendenciaDoCartao[] => {
    const nome = nomeDoSistema(sistema)
    const doSistema = cartoes.filter(({ operadora }) => operadora === sistema)
    const cartao = doSistema.find(({ inativo }) => !inativo)
    if (doSistema.length && !cartao)
      return [{ sistema, campo: 'ativo', texto: `o cartão ${nome} está desativado, e uma linha se paga nele` }]
    const pendencias: PendenciaDoCartao[] = []
    if (sistemaDeCartao(sistema)?.identificaPor === 'cartao' && !cartao?.numero)
      pendencias.push({
        sistema,
        campo: 'numero',
        texto: `falta o número do ${nome} (opcional: sem ele, o crédito vai pelo CPF)`,
      })
    if (cartao?.bui && !((cartao.rendaDeclaradaCentavos ?? 0) > 0))
      pendencias.push({
        sistema,
        campo: 'renda',
        texto: `falta a renda declarada do Bilhete Único Intermunicipal no ${nome}`,
      })
    return pendencias
  })
}
