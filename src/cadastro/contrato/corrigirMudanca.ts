/*
 * Corrects a mistyped contract value inside the latest dated change that touched the field,
 * leaving dates and the number of changes alone. Differences between the record and a proposal are
 * reduced to plain terms, which the correction either applies to a list of changes or refuses with
 * a message. The explanation runs that same correction and only words its outcome, so what the
 * user reads follows the same rules as the result.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import type { SituacaoDoEventoEsocial } from '@/esocial/tipos'
import { faltaNoTermo, type Recusa, recusa } from './registrarMudanca'
import {
  type CampoDoContrato,
  camposDe,
  type FichaDoContrato,
  mesmoTermo,
  normalizarTermo,
  ROTULOS_DO_CONTRATO,
  rotuloDoValorDoContrato,
  termoAtual,
  type ValorDoContrato,
} from './termos'
import type { MudancaDeContrato, TermosDoContrato } from './tipos'
import { mexeEm, mudancasOrdenadas, valeDesde } from './vigenciaContratual'

export const SITUACOES_A_CAMINHO: readonly SituacaoDoEventoEsocial[] = ['na_fila', 'enviado']

/** A situação do S-2206 de cada mudança, pelo dia dela. */
export type SituacoesDoS2206 = Readonly<Record<Dia, SituacaoDoEventoEsocial>>

/**
 * A change with no known event state counts as free to correct, because undefined gives false.
 */
export const aCaminhoDoGoverno = (situacao: SituacaoDoEventoEsocial | undefined): boolean =>
  !!situacao && SITUACOES_A_CAMINHO.includes(situacao)

export interface DiferencaDoContrato {
  campo: CampoDoContrato
  de: ValorDoContrato
  para: ValorDoContrato
}

/** Preencher o que estava em branco não é mudança de contrato. */
export const diferencasDoContrato = (ficha: FichaDoContrato, proposta: TermosDoContrato): DiferencaDoContrato[] =>
  camposDe(proposta)
    .map(campo => ({ campo, de: termoAtual(ficha, campo), para: normalizarTermo(campo, proposta[campo]) }))
    .filter(({ campo, de, para }) => de && (para || campo === 'jornada') && !mesmoTermo(campo, de, para))

/**
 * Reads only the field and its new value, which is why differences can be passed here without
 * `de`.
 */
export const termosDasDiferencas = (diferencas: readonly Omit<DiferencaDoContrato, 'de'>[]): TermosDoContrato =>
  Object.fromEntries(diferencas.map(({ campo, para }) => [campo, para]))

export interface CorrecaoDoContrato {
  campo: CampoDoContrato
  /** Nulos quando o campo nunca teve mudança datada. */
  aPartirDe: Dia | null
  desde: Dia | null
  /**
   * Comes from the dated change being corrected, or from the record itself when the field has
   * none.
   */
  registrado: ValorDoContrato
  corrigido: ValorDoContrato
  anterior: ValorDoContrato
}

/** Troca o valor digitado errado na última mudança de cada campo; não cria mudança nem mexe em data. */
export function corrigirMudancaDeContrato(
  ficha: FichaDoContrato,
  corrigidos: TermosDoContrato,
  situacoes: SituacoesDoS2206 = {},
): { ok: true; lista: MudancaDeContrato[] | null; correcoes: CorrecaoDoContrato[] } | Recusa {
  const lista = mudancasOrdenadas(ficha.vigenciasContratuais)
  const correcoes: CorrecaoDoContrato[] = []
  let mexeu = false
  // The first field refused ends the whole correction, so a caller gets either every field handled
  // or no list at all.
  for (const campo of camposDe(corrigidos)) {
    const falta = faltaNoTermo(campo, corrigidos[campo], 'corrigido')
    if (falta) return recusa(falta)
    const corrigido = normalizarTermo(campo, corrigidos[campo])
    // The search is per field, so correcting salary and job together may touch two different
    // entries of the list.
    const mudanca = lista.findLast(uma => mexeEm(uma, campo))
    // With no dated change there is no entry to rewrite: the field is still reported, with null
    // dates, but does not by itself cause a list to be returned.
    if (!mudanca) {
      correcoes.push({
        campo,
        aPartirDe: null,
        desde: null,
        registrado: termoAtual(ficha, campo),
        corrigido,
        anterior: null,
      })
      continue
    }
    const { aPartirDe, muda, antes } = mudanca
    const registrado = normalizarTermo(campo, muda[campo])
    correcoes.push({
      campo,
      aPartirDe,
      desde: valeDesde(mudanca, campo),
      registrado,
      corrigido,
      anterior: antes[campo] ?? null,
    })
    // An unchanged value is reported and then skipped before the refusals below, so it cannot
    // block the correction of another field.
    if (mesmoTermo(campo, corrigido, registrado)) continue
    // A da readmissão é o começo do contrato novo: não se desfaz, e pode voltar ao salário do anterior.
    const seDesfaz = aPartirDe > (ficha.admissao ?? '')
    // Going back to the earlier value would leave a change that changes nothing. With 2000 → 3000
    // registered, correcting to 2000 is refused, while 3100 goes on.
    if (seDesfaz && antes[campo] !== undefined && mesmoTermo(campo, corrigido, antes[campo]))
      return recusa(
        `O ${ROTULOS_DO_CONTRATO[campo]} corrigido (${rotuloDoValorDoContrato(campo, corrigido)}) é o mesmo de antes da mudança de ${diaBr(aPartirDe)}: isso não é correção, é desfazer aquela mudança — use "Desfazer" no histórico do contrato (aba Contrato).`,
      )
    if (aCaminhoDoGoverno(situacoes[aPartirDe]))
      return recusa(
        `O S-2206 da mudança de ${diaBr(aPartirDe)} está a caminho do governo. Espere a resposta (Central do eSocial) e corrija depois: aí a correção vira a retificação dele.`,
      )
    // Builds a new `muda` rather than writing into the old one, then puts it on the list's entry.
    // The tests expect the caller's own change to keep its value, so `lista` must not share
    // entries with the record.
    mudanca.muda = { ...muda, [campo]: corrigido }
    mexeu = true
  }
  // A null list tells the caller that no dated change was altered, even though `correcoes` may
  // still hold undated corrections.
  return { ok: true, lista: mexeu ? lista : null, correcoes }
}

function fraseDaCorrecao({ campo, aPartirDe, desde, registrado, corrigido, anterior }: CorrecaoDoContrato): string {
  const [de, para, antes] = [registrado, corrigido, anterior].map(valor => rotuloDoValorDoContrato(campo, valor))
  const dia = diaBr(aPartirDe)
  return `${comInicialMaiuscula(ROTULOS_DO_CONTRATO[campo])}: corrige o valor registrado na mudança de ${dia} (${de} → ${para}). Vale de ${diaBr(desde)} em diante; antes disso continua ${antes}. Não nasce mudança nova; se o S-2206 de ${dia} já foi aceito, nasce o rascunho da retificação dele na Central do eSocial.`
}

export function explicarCorrecao(
  ficha: FichaDoContrato,
  diferencas: readonly Omit<DiferencaDoContrato, 'de'>[],
  situacoes?: SituacoesDoS2206,
): string[] {
  const correcao = corrigirMudancaDeContrato(ficha, termosDasDiferencas(diferencas), situacoes)
  // A refusal replaces all the other sentences, including those for fields that could have been
  // corrected.
  if (!correcao.ok) return [correcao.erro]
  const frases = correcao.correcoes.filter(({ aPartirDe }) => aPartirDe).map(fraseDaCorrecao)
  // Fields without a dated change share one sentence, placed ahead of the dated ones.
  const semData = correcao.correcoes
    .filter(({ aPartirDe }) => !aPartirDe)
    .map(({ campo }) => ROTULOS_DO_CONTRATO[campo])
  if (!semData.length) return frases
  return [
    `${comInicialMaiuscula(semData.join(', '))}: não nasce mudança com data nem S-2206 — o valor da ficha é corrigido e vale para todo o período, como sempre foi.`,
    ...frases,
  ]
}
