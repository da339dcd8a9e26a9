import { onde } from '@nuvem/cliente/banco'
import { agruparPor } from '@/data/empresa/agruparPor'
import { lerUmaVez } from '@/data/leituras/umaVez'
import type { EventoEsocial } from '@/esocial/tipos'
import {
  aCaminhoDoGoverno,
  corrigirMudancaDeContrato,
  SITUACOES_A_CAMINHO,
  type SituacoesDoS2206,
} from '../contrato/corrigirMudanca'
import { recusa } from '../contrato/registrarMudanca'
import type { FichaDoContrato } from '../contrato/termos'
import type { TermosDoContrato } from '../contrato/tipos'

const SEM_SABER_DO_S2206 =
  'Não consegui ver se o S-2206 desta mudança está a caminho do governo. Tente de novo, ou peça a correção a quem cuida do eSocial.'

/** Dos eventos de uma pessoa, os que o governo ainda não respondeu. */
export const s2206ACaminho = (eventos: readonly EventoEsocial[]): SituacoesDoS2206 =>
  Object.fromEntries(
    eventos.flatMap(({ codigo, situacao, entrada }) =>
      codigo === 'S-2206' && aCaminhoDoGoverno(situacao) ? [[entrada?.dtAlteracao, situacao]] : [],
    ),
  )

/** O que vai a caminho do governo, de cada ficha; nulo quando não se pôde saber. */
export type SituacoesDaFicha = (fichaId: string) => SituacoesDoS2206 | null

/** Uma leitura para muitas fichas. */
export async function lerS2206ACaminho(): Promise<SituacoesDaFicha> {
  const aCaminho = onde('situacao', 'in', [...SITUACOES_A_CAMINHO])
  const eventos = await lerUmaVez('esocial_eventos', aCaminho).catch(() => null)
  const daPessoa = eventos && agruparPor(eventos, ({ referencia }) => referencia?.funcionarioId)
  return fichaId => daPessoa && s2206ACaminho(daPessoa.get(fichaId) ?? [])
}

/** Sem as situações, que são nulas enquanto não se sabem, não se mexe numa mudança datada. */
export function corrigirContrato(
  ficha: FichaDoContrato,
  novo: TermosDoContrato,
  situacoes: SituacoesDoS2206 | null,
): ReturnType<typeof corrigirMudancaDeContrato> {
  const corrigida = corrigirMudancaDeContrato(ficha, novo, situacoes ?? {})
  return corrigida.ok && corrigida.lista && !situacoes ? recusa(SEM_SABER_DO_S2206) : corrigida
}
