import { UM_MEGA } from '@nuvem/comum/arquivos'
import { comoMapa } from '@nuvem/comum/valores'
import { numeroEntre, texto, umDe } from '../../regras/valores'

export const FAIXAS_DA_PINTURA = { nenhuma: 'Sem faixa', asa: 'Asa', listra: 'Listra' } as const
export type FaixaDaPintura = keyof typeof FAIXAS_DA_PINTURA

/** O que se pinta no lado de cada carro. Mora em `identidade`, no documento `config/frota`. */
export interface IdentidadeDaFrota {
  /** "empresa" é a da empresa dona do carro. */
  logo: 'nenhuma' | 'propria' | 'empresa'
  logoPropria: string
  /** A largura da logo, em centésimos do comprimento do carro. */
  tamanho: number
  /** O centro da logo no lado do carro: 0 é a traseira, e o alto. */
  posX: number
  posY: number
  faixa: FaixaDaPintura
  logoClaraNoEscuro: boolean
}

/** O documento é lido por todos os telefones: uma logo maior pesaria em cada abertura. */
export const MAXIMO_DA_LOGO = UM_MEGA / 8
export const TAMANHO_DA_LOGO = { minimo: 8, maximo: 40, padrao: 20 }

const ehLogo = /^data:image\/(png|jpeg|webp);base64,[A-Za-z0-9+/]+=*$/

export const logoDaFrotaVale = (logo: unknown): logo is string =>
  typeof logo === 'string' && logo.length <= MAXIMO_DA_LOGO * 1.34 && ehLogo.test(logo)

const entreZeroEUm = (valor: unknown, padrao: number): number =>
  Math.min(1, Math.max(0, numeroEntre(valor, -1e6, 1e6) ?? padrao))

export function lerIdentidadeDaFrota(config: unknown): IdentidadeDaFrota {
  const dados = comoMapa(comoMapa(config).identidade)
  const logoPropria = logoDaFrotaVale(dados.logoPropria) ? dados.logoPropria : ''
  const pedida = umDe(texto(dados.logo, 10), ['nenhuma', 'propria'], 'empresa')
  const { minimo, maximo, padrao } = TAMANHO_DA_LOGO
  return {
    logo: pedida === 'propria' && !logoPropria ? 'empresa' : pedida,
    logoPropria,
    tamanho: Math.round(Math.min(maximo, Math.max(minimo, numeroEntre(dados.tamanho, -1e6, 1e6) ?? padrao))),
    posX: entreZeroEUm(dados.posX, 0.45),
    posY: entreZeroEUm(dados.posY, 0.55),
    faixa: umDe(dados.faixa, ['asa', 'listra'], 'nenhuma'),
    logoClaraNoEscuro: dados.logoClaraNoEscuro === true,
  }
}
