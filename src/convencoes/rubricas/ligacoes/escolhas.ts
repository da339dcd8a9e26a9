import { compararTexto } from '@/data/texto/basico'
import { type RubricaDaEmpresa, rubricaDaVerba } from '../rubricaDaEmpresa'
import { RUBRICA_PADRAO_DA_VERBA } from '../rubricasPadrao'
import type { CamposDaRubrica } from '../tabela/validarRubrica'
import { codigoDoSistema } from './moverVerba'
import type { Candidata, SugestaoDeLigacao } from './sugerirLigacoes'

/** A escolha de continuar com o código de agora, que fica como decisão. */
export const MANTER = '__manter__'

export interface Ligacao {
  verba: string
  codigo: string
  /** Quem desfaz uma ligação diz o código que ela deu: se a verba já sai com outro, alguém a decidiu depois. */
  seAinda?: string
}

/** O código a que uma ligação própria pode voltar: sem ele, a que se fez por engano não se desfaria. */
export const codigoAVoltar = ({ verba, atual }: SugestaoDeLigacao): string | null =>
  atual.propria ? codigoDoSistema(verba) : null

/** Nada, se a rubrica escolhida deixou de ser candidata: sumiu da tela, e não pode ser gravada. */
export function codigoEscolhido(sugestao: SugestaoDeLigacao, escolha: string | undefined): string | undefined {
  if (escolha === MANTER) return sugestao.atual.codigo
  const oferecidos = [codigoAVoltar(sugestao), ...sugestao.candidatas.map(({ codigo }) => codigo)]
  return escolha && oferecidos.includes(escolha) ? escolha : undefined
}

export function rubricaEmDuasVerbas(ligacoes: readonly Ligacao[]): string | null {
  const verbaDe = new Map<string, string>()
  for (const { verba, codigo } of ligacoes) {
    const primeira = verbaDe.get(codigo) ?? verba
    if (primeira !== verba)
      return `A rubrica ${codigo} foi escolhida para duas verbas (${primeira} e ${verba}) — uma rubrica serve a uma verba só.`
    verbaDe.set(codigo, verba)
  }
  return null
}

export const ordenarCandidatas = (candidatas: readonly Candidata[], sugerida: string | null): Candidata[] =>
  candidatas.toSorted(
    (a, b) => +(b.codigo === sugerida) - +(a.codigo === sugerida) || compararTexto(a.codigo, b.codigo),
  )

export function proximoCodigoLivre(
  linhas: readonly Pick<RubricaDaEmpresa, 'codigo'>[],
  outros: readonly string[] = [],
): string | null {
  const emUso = new Set([...linhas.map(({ codigo }) => codigo), ...outros])
  const numericos = [...emUso].filter(codigo => /^\d{1,9}$/.test(codigo))
  if (!numericos.length) return null
  const largura = Math.max(...numericos.map(({ length }) => length))
  const maior = Math.max(...numericos.map(Number))
  for (let passo = 1; passo <= 10_000; passo++) {
    const codigo = String(maior + passo).padStart(largura, '0')
    if (!emUso.has(codigo)) return codigo
  }
  return null
}

export function rascunhoDeRubricaPropria(
  { verba, rotulo }: SugestaoDeLigacao,
  linhas: readonly RubricaDaEmpresa[],
  outros: readonly string[] = [],
): CamposDaRubrica {
  const { natRubr, tpRubr, codIncCP, codIncIRRF, codIncFGTS } =
    rubricaDaVerba(linhas, verba)?.dados ?? RUBRICA_PADRAO_DA_VERBA[verba]
  const codRubr = proximoCodigoLivre(linhas, outros) ?? ''
  return { codRubr, dscRubr: rotulo, natRubr, tpRubr, codIncCP, codIncIRRF, codIncFGTS, verba }
}
