import { ehCorDaMarca } from '@/data/ui/cor'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { corPadraoDoSistema, paletaDaMarca } from './paleta'

/** O documento `config/layout` do ambiente. */
export interface IdentidadeVisual {
  nomeExibicao: string
  slogan: string
  /** A cor dos papéis. */
  corPrimaria: string
  corMenu: string
  corTextoMenu: string
  /** De onde sai a paleta inteira do sistema; nula, vale a padrão. */
  corDoSistema: string | null
  logoDataUrl: string
}

export type IdentidadeGuardada = Partial<IdentidadeVisual> & {
  /** O da primeira empresa cadastrada: o servidor põe-no sozinho. */
  nomeDaEmpresa?: string
}

// Slogan e logo nascem vazios: um campo apagado volta ao padrão, e não pode voltar com o texto de outro.
export const identidadePadrao: IdentidadeVisual = {
  nomeExibicao: 'Tarvo Control',
  slogan: '',
  corPrimaria: corPadraoDoSistema,
  corMenu: '#0f172a',
  corTextoMenu: '#e2e8f0',
  corDoSistema: null,
  logoDataUrl: '',
}

/** O que o ambiente guardou, e o padrão no que falta. Sem nome digitado, ele fala com o da empresa cadastrada. */
export function comPadroes(
  guardada: { readonly [Campo in keyof IdentidadeGuardada | 'id']?: unknown } | null,
): IdentidadeVisual {
  const preenchidos = Object.entries(guardada ?? {}).filter(([, valor]) => valor !== null && valor !== '')
  const { nomeDaEmpresa, ...escolhida } = Object.fromEntries(preenchidos) as IdentidadeGuardada
  const identidade = { ...identidadePadrao, ...escolhida }
  // Quem só mandou a logo guardou com ela o nome do sistema, que estava no campo.
  const digitado = identidade.nomeExibicao !== identidadePadrao.nomeExibicao
  return digitado || !nomeDaEmpresa ? identidade : { ...identidade, nomeExibicao: nomeDaEmpresa }
}

/** Como a casa se apresenta a quem é de fora. O nome do ambiente, provisório, só vale enquanto não há outro. */
export const nomeDaCasa = ({ nomeExibicao }: IdentidadeVisual, nomeDoAmbiente?: string): string =>
  nomeExibicao === identidadePadrao.nomeExibicao ? nomeDoAmbiente || nomeExibicao : nomeExibicao

/** Alguém do ambiente já mexeu nela: o nome da empresa, o servidor põe sozinho. */
export const identidadeEscolhida = (guardada: object | null): boolean =>
  Object.keys(guardada ?? {}).some(campo => campo !== 'id' && campo !== 'nomeDaEmpresa')

const CORES = [
  ['corPrimaria', 'Cor dos papéis'],
  ['corMenu', 'Fundo do menu'],
  ['corTextoMenu', 'Texto do menu'],
] as const satisfies readonly (readonly [keyof IdentidadeVisual, string])[]

export function errosDaIdentidade(identidade: IdentidadeVisual): ErrosPorCampo<keyof IdentidadeVisual> {
  const invalidas = CORES.filter(([campo]) => !ehCorDaMarca(identidade[campo]))
  const frase = `Confira ${invalidas.map(([, rotulo]) => rotulo).join(', ')}: use o formato #1a2b3c.`
  return {
    nomeExibicao:
      !identidade.nomeExibicao.trim() && 'Escreva o nome de exibição — é ele que aparece no menu e no papel.',
    ...Object.fromEntries(invalidas.map(([campo]) => [campo, frase])),
  }
}

/** Uma cor que daria a paleta padrão não é guardada: assim o ambiente acompanha o padrão. */
export const paraGuardar = (identidade: IdentidadeVisual): IdentidadeVisual => ({
  nomeExibicao: identidade.nomeExibicao.trim(),
  slogan: identidade.slogan.trim(),
  corPrimaria: identidade.corPrimaria.toLowerCase(),
  corMenu: identidade.corMenu.toLowerCase(),
  corTextoMenu: identidade.corTextoMenu.toLowerCase(),
  corDoSistema: paletaDaMarca(identidade.corDoSistema).padrao ? null : identidade.corDoSistema!.toLowerCase(),
  logoDataUrl: identidade.logoDataUrl,
})
