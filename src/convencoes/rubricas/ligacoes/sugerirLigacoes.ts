/*
 * Finds, for each standard verba, the company rubricas that could replace the system code, and
 * suggests one when a single candidate stands out. It works in two passes: candidatasDaVerba
 * gathers and scores the candidates of every verba, and then julgar compares each verba with the
 * others, since one rubrica can be a candidate for several. The result carries a suggested code, a
 * reason for having none, or neither when the verba already has its own rubrica.
 * verbasCorrespondentes asks the reverse question, from a rubrica to its verbas.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { compararTexto } from '@/data/texto/basico'
import type { VerbaDaFolha } from '@/folha/verbas'
import { CAMPOS_DE_INCIDENCIA, INCIDENCIAS } from '../incidencias'
import {
  type RubricaDaEmpresa,
  rubricaDaVerba,
  type SituacaoNoGoverno,
  situacaoNoGoverno,
  soRubricas,
} from '../rubricaDaEmpresa'
import { RUBRICAS_PADRAO, type RubricaPadrao } from '../rubricasPadrao'
import type { CamposDaRubrica } from '../tabela/validarRubrica'
import { lerNome, notaDoNome } from './nomes'

export const TIPOS_DE_MOTIVO = {
  incidencia: 'incidência diferente (INSS, IRRF ou FGTS)',
  parecidas: 'mais de uma rubrica parecida',
  disputada: 'a rubrica serve melhor a outra verba',
  nome: 'nenhuma de nome parecido',
  sem: 'sem rubrica da mesma natureza e tipo',
}

export type TipoDoMotivo = keyof typeof TIPOS_DE_MOTIVO

export interface RubricaCitada {
  codigo: string
  dscRubr: string
  noGoverno: SituacaoNoGoverno
}

export interface Candidata extends RubricaCitada {
  nota: number
  /**
   * One text per contribution or tax field that would change; empty means the incidences match,
   * which a suggestion requires.
   */
  mudaIncidencia: string[]
}

export interface SugestaoDeLigacao {
  verba: VerbaDaFolha
  rotulo: string
  /** `propria`: a verba já sai com uma rubrica da empresa, e não com a do sistema. */
  atual: RubricaCitada & { propria: boolean }
  sugerida: string | null
  candidatas: Candidata[]
  /**
   * A sentence naming the rubricas involved. It is null for 'sem', where readers fall back on the
   * wording in TIPOS_DE_MOTIVO.
   */
  motivo: string | null
  tipoDoMotivo: TipoDoMotivo | null
}

/**
 * Against "Horas extras", "HE 50%" passes with 90 and "Horas extras do evento" misses with 55.
 */
const NOTA_DO_NOME_PARECIDO = 60

export const mudancasDeIncidencia = (de: CamposDaRubrica, para: CamposDaRubrica): string[] =>
  CAMPOS_DE_INCIDENCIA.filter(campo => de[campo] !== para[campo]).map(
    campo => `${INCIDENCIAS[campo].tributo} ${de[campo] || '—'} → ${para[campo] || '—'}`,
  )

/**
 * A row with no recorded origin counts as the company's own.
 */
const ehPropria = (linha: RubricaDaEmpresa) => linha.origemDaLinha?.tipo !== 'padrao'

function candidatasDaVerba(padrao: RubricaPadrao, rubricas: readonly RubricaDaEmpresa[], ambiente?: AmbienteDoEsocial) {
  const citar = (linha: RubricaDaEmpresa): RubricaCitada => ({
    codigo: linha.codigo,
    dscRubr: linha.dados.dscRubr ?? '',
    noGoverno: situacaoNoGoverno(linha, ambiente),
  })
  const ligada = rubricaDaVerba(rubricas, padrao.verba)
  // Nature, type and incidences are compared with the row in use today, and with the standard one
  // just when no row holds the verba. The name is compared with the standard description in both
  // cases.
  const deHoje = ligada?.dados ?? padrao
  const nome = lerNome(padrao.dscRubr)
  // A rubrica that already holds a verba is not offered to another, so a suggestion does not take
  // it away. Equal scores are ordered by code, which keeps the result stable.
  const candidatas = rubricas
    .filter(({ dados }) => !dados.verba && dados.natRubr === deHoje.natRubr && dados.tpRubr === deHoje.tpRubr)
    .filter(linha => ehPropria(linha) && !linha.desativada && !linha.fimValid)
    .map(linha => ({
      ...citar(linha),
      nota: notaDoNome(nome, lerNome(linha.dados.dscRubr)),
      mudaIncidencia: mudancasDeIncidencia(deHoje, linha.dados),
    }))
    .sort((a, b) => b.nota - a.nota || compararTexto(a.codigo, b.codigo))
  const atual = ligada
    ? { ...citar(ligada), propria: ehPropria(ligada) }
    : { codigo: padrao.codRubr, dscRubr: padrao.dscRubr, noGoverno: 'nunca_enviada' as const, propria: false }
  return { verba: padrao.verba, rotulo: padrao.dscRubr, atual, candidatas }
}

type Levantamento = ReturnType<typeof candidatasDaVerba>
type Veredito = Pick<SugestaoDeLigacao, 'sugerida' | 'motivo' | 'tipoDoMotivo'>

const naoBate = (tipoDoMotivo: TipoDoMotivo, motivo: string | null = null): Veredito => ({
  sugerida: null,
  tipoDoMotivo,
  motivo,
})

/**
 * The tests run from broad to narrow, and the first that fails gives the reason: candidates, name,
 * incidence, rivals, then uniqueness.
 */
function julgar(esta: Levantamento, todas: readonly Levantamento[]): Veredito {
  // Sugerir outra para a verba já ligada faria a rodada da noite trocar as duas de lugar, toda noite.
  if (esta.atual.propria) return { sugerida: null, motivo: null, tipoDoMotivo: null }
  if (!esta.candidatas.length) return naoBate('sem')
  const parecidas = esta.candidatas.filter(({ nota }) => nota >= NOTA_DO_NOME_PARECIDO)
  if (!parecidas[0]) return naoBate('nome', 'Há rubrica da mesma natureza, mas nenhuma com o nome parecido.')
  const iguais = parecidas.filter(({ mudaIncidencia }) => !mudaIncidencia.length)
  if (!iguais[0])
    return naoBate(
      'incidencia',
      `A ${parecidas[0].codigo} tem outra incidência: ${parecidas[0].mudaIncidencia.join(' · ')}.`,
    )

  // A tie counts as a rival, so two verbas with the same score for a rubrica both lose it. The
  // verba is told apart from the others by object identity, so esta must be an element of todas
  // and not a copy.
  const rivalPor = ({ codigo, nota }: Candidata) =>
    todas.find(outra => outra !== esta && outra.candidatas.some(dela => dela.codigo === codigo && dela.nota >= nota))
  const suas = iguais.filter(candidata => !rivalPor(candidata))
  if (!suas[0])
    return naoBate('disputada', `A ${iguais[0].codigo} serve melhor à verba "${rivalPor(iguais[0])?.rotulo}".`)
  // With "Hora extra 50%" and "Hora extra 100%" both at 90, nothing separates them and the choice
  // is left to a person.
  if (suas.length > 1)
    return naoBate('parecidas', `Mais de uma rubrica serve: ${suas.map(({ codigo }) => codigo).join(', ')}.`)
  return { sugerida: suas[0].codigo, motivo: null, tipoDoMotivo: null }
}

/** Para cada verba, as rubricas livres da mesma natureza e tipo, da mais parecida à menos. */
export function sugerirLigacoes(
  linhas: readonly RubricaDaEmpresa[],
  { ambiente }: { ambiente?: AmbienteDoEsocial } = {},
): SugestaoDeLigacao[] {
  const rubricas = soRubricas(linhas)
  // Every verba needs its candidates before the first judgement, because julgar looks for rivals
  // in the whole list.
  const todas = RUBRICAS_PADRAO.map(padrao => candidatasDaVerba(padrao, rubricas, ambiente))
  return todas.map(esta => ({ ...esta, ...julgar(esta, todas) }))
}

/** As verbas pelas quais a rubrica poderia responder, a mais parecida primeiro. */
export function verbasCorrespondentes(dados: CamposDaRubrica): VerbaDaFolha[] {
  // Incidences and existing links are not looked at here. A rubrica without a description has no
  // roots, scores 0 everywhere and gets an empty list.
  const nome = lerNome(dados.dscRubr)
  return RUBRICAS_PADRAO.filter(({ natRubr, tpRubr }) => natRubr === dados.natRubr && tpRubr === dados.tpRubr)
    .map(({ verba, dscRubr }) => ({ verba, nota: notaDoNome(lerNome(dscRubr), nome) }))
    .filter(({ nota }) => nota >= NOTA_DO_NOME_PARECIDO)
    .sort((a, b) => b.nota - a.nota)
    .map(({ verba }) => verba)
}
