/*
 * Sorts the suggestions for a company's verbas by what has to happen next: link without a person,
 * ask for a decision, or stay on the system code. quadroDasLigacoes sets aside the settled verbas,
 * splits the rest by suggestion and score, and adds the links already in place.
 * ligacoesAutomaticas uses the same seLigaSozinha test, so the links it returns agree with the
 * automaticas group when both get the same rows, environment and decisions. The rows are read and
 * not changed.
 */
import type { AmbienteDoEsocial, DecisoesDasVerbas } from '@/cadastro/esocial/ambiente'
import { compararTexto } from '@/data/texto/basico'
import { nomeDaVerba, type RubricaDaEmpresa, soRubricas } from '../rubricaDaEmpresa'
import { type Candidata, type SugestaoDeLigacao, sugerirLigacoes, type TipoDoMotivo } from './sugerirLigacoes'

/**
 * Lowest score at which an unsuggested candidate is worth asking about: a best score of 55 goes to
 * conferir, one of 0 to semEquivalente.
 */
const NOTA_QUE_PEDE_DECISAO = 15

export const candidataSugerida = ({ candidatas, sugerida }: SugestaoDeLigacao): Candidata | undefined =>
  candidatas.find(({ codigo }) => codigo === sugerida)

function separarPorDecisao(sugestoes: readonly SugestaoDeLigacao[]) {
  const outras = sugestoes.filter(({ sugerida }) => !sugerida)
  // The candidates come sorted by score, so the first one decides; with none, the score counts as
  // 0.
  const pedeDecisao = ({ candidatas }: SugestaoDeLigacao) => (candidatas[0]?.nota ?? 0) >= NOTA_QUE_PEDE_DECISAO
  return {
    batem: sugestoes.filter(({ sugerida }) => sugerida),
    conferir: outras.filter(pedeDecisao),
    semEquivalente: outras.filter(sugestao => !pedeDecisao(sugestao)),
  }
}

/**
 * A decision on the verba blocks the automatic link whichever code it names. The status must be
 * exactly 'aceita', so 'alterada_depois' is not enough.
 */
const seLigaSozinha = (sugestao: SugestaoDeLigacao, manuais: DecisoesDasVerbas) =>
  !manuais[sugestao.verba] && candidataSugerida(sugestao)?.noGoverno === 'aceita'

export const ligacoesAutomaticas = (
  linhas: readonly RubricaDaEmpresa[],
  { ambiente, manuais = {} }: { ambiente?: AmbienteDoEsocial; manuais?: DecisoesDasVerbas },
) =>
  sugerirLigacoes(linhas, { ambiente })
    .filter(sugestao => seLigaSozinha(sugestao, manuais))
    .map(({ verba, sugerida, atual }) => ({ verba, codigo: sugerida!, antes: atual.codigo }))

/**
 * Finds the rubrica that held the verba most recently, by the latest end among the closed periods;
 * deactivated rows are passed over.
 */
function linhaAnteriorDaVerba(linhas: readonly RubricaDaEmpresa[], verba: string): RubricaDaEmpresa | null {
  const passagens = linhas
    .filter(linha => !linha.desativada)
    .flatMap(linha =>
      (linha.periodosDaVerba ?? []).flatMap(periodo => (periodo.verba === verba ? { linha, ate: periodo.ate } : [])),
    )
  return passagens.sort((a, b) => Date.parse(b.ate) - Date.parse(a.ate))[0]?.linha ?? null
}

const veioDeImportacao = ({ origemDaLinha }: RubricaDaEmpresa) =>
  !!origemDaLinha && !['manual', 'padrao'].includes(origemDaLinha.tipo)

/**
 * Lists linked rubricas that came from an import. One typed by hand can hold a verba and still not
 * appear here.
 */
const ligadasDe = (linhas: readonly RubricaDaEmpresa[]) =>
  soRubricas(linhas)
    .filter(linha => !linha.fimValid && linha.dados.verba && veioDeImportacao(linha))
    .map(({ codigo, dados, ligadaPeloSistema }) => ({
      verba: dados.verba!,
      rotulo: nomeDaVerba(dados.verba!),
      codigo,
      nome: dados.dscRubr ?? '',
      pelo: ligadaPeloSistema ?? null,
      anterior: linhaAnteriorDaVerba(linhas, dados.verba!)?.codigo ?? null,
    }))
    .sort((a, b) => compararTexto(a.rotulo, b.rotulo))

const ateTres = (codigos: string[]) => [...new Set(codigos)].slice(0, 3)

export function quadroDasLigacoes(
  linhas: readonly RubricaDaEmpresa[],
  ambiente?: AmbienteDoEsocial,
  manuais: DecisoesDasVerbas = {},
) {
  const sugestoes = sugerirLigacoes(linhas, { ambiente })
  // A verba is settled when nothing is suggested and it has its own rubrica or the decision names
  // today's code. If that code changes later, the decision no longer matches and the verba comes
  // back. One with a suggestion stays in batem even when decided.
  const resolvida = ({ verba, atual, sugerida }: SugestaoDeLigacao) =>
    !sugerida && (atual.propria || manuais[verba]?.codigo === atual.codigo)
  const { batem, conferir, semEquivalente } = separarPorDecisao(sugestoes.filter(sugestao => !resolvida(sugestao)))
  const ligadas = ligadasDe(linhas)
  const porMotivo: Partial<Record<TipoDoMotivo, number>> = {}
  for (const { tipoDoMotivo } of conferir)
    if (tipoDoMotivo) porMotivo[tipoDoMotivo] = (porMotivo[tipoDoMotivo] ?? 0) + 1
  // automaticas, batemDecididas and batemSemAceite split batem without overlap: a decision sends a
  // verba to the second, and acceptance separates the other two.
  return {
    sugestoes,
    batem,
    conferir,
    semEquivalente,
    ligadas,
    porMotivo,
    mantidas: sugestoes.filter(resolvida),
    automaticas: batem.filter(sugestao => seLigaSozinha(sugestao, manuais)),
    batemDecididas: batem.filter(({ verba }) => manuais[verba]),
    batemSemAceite: batem.filter(sugestao => !manuais[sugestao.verba] && !seLigaSozinha(sugestao, manuais)),
    ultimaPeloSistema:
      ligadas
        .flatMap(({ pelo }) => pelo?.em ?? [])
        .sort()
        .at(-1) ?? null,
    exemplos: ateTres([
      ...batem.map(({ sugerida }) => sugerida!),
      ...conferir.map(({ candidatas }) => candidatas[0]!.codigo),
    ]),
    deHoje: ateTres(conferir.map(({ atual }) => atual.codigo)),
  }
}

export type QuadroDasLigacoes = ReturnType<typeof quadroDasLigacoes>
