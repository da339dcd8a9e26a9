import type { Prestador } from '@/cadastro/prestador'
import { juntarEdicoes } from '@/data/gravacao/juntarEdicoes'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { diariaDaVaga, vagaDaFuncao } from '../escalar/lugarNaEquipe'
import { valor } from '../noite/valores'
import type { Escalado, Vaga } from '../tipos'
import type { FormularioDoEvento } from './formularioDoEvento'

const comId = (escalados: readonly Escalado[]) => escalados.map(e => ({ ...e, id: e.prestadorId }))

/**
 * A escala com o que o formulário mudou, pessoa por pessoa, por cima do que está guardado: quem respondeu pelo link, ou
 * foi trocado na porta, enquanto alguém editava continua como ficou.
 */
const juntarEscalados = (
  aoAbrir: readonly Escalado[],
  agora: readonly Escalado[],
  guardados: readonly Escalado[],
): Escalado[] => juntarEdicoes(comId(aoAbrir), comId(agora), comId(guardados)).map(({ id, ...escalado }) => escalado)

/** O formulário por cima da noite guardada; uma lista de vagas que dois mudaram ao mesmo tempo recusa a gravação. */
export function juntarFormulario(
  aoAbrir: FormularioDoEvento,
  agora: FormularioDoEvento,
  guardado: FormularioDoEvento,
): FormularioDoEvento {
  const { escalados: _a, ...eram } = aoAbrir
  const { escalados: _b, ...sao } = agora
  const { escalados, ...estao } = guardado
  return {
    ...juntarOuRecusar(eram, sao, estao),
    escalados: juntarEscalados(aoAbrir.escalados, agora.escalados, escalados),
  }
}

type Pessoas = ReadonlyMap<string, Pick<Prestador, 'diariaPadraoCentavos'>>

/**
 * Quem tem lugar reservado entra já confirmado. Quem recusou depois de reservado, ou foi trocado na porta, fica como
 * está: a reserva não responde por ninguém.
 */
export function comReservados(
  vagas: readonly Vaga[],
  escalados: readonly Escalado[],
  pessoas: Pessoas,
  agoraISO: string,
): Escalado[] {
  const equipe = [...escalados]
  for (const vaga of vagas)
    for (const { prestadorId, nome } of (vaga.reservadaPara ?? []).slice(0, valor(vaga.quantidade))) {
      const onde = equipe.findIndex(e => e.prestadorId === prestadorId)
      const ja = equipe[onde]
      if (ja?.substituidoPorNome || (ja?.reservado && ja.confirmacao === 'recusado')) continue
      const reservado: Escalado = {
        ...ja,
        prestadorId,
        nome,
        funcao: vaga.funcao,
        diariaCentavos: diariaDaVaga(vaga, pessoas.get(prestadorId)),
        reservado: true,
        confirmacao: 'confirmado',
        convidadoEm: ja?.convidadoEm || agoraISO,
        respondidoEm: (ja?.confirmacao === 'confirmado' && ja.respondidoEm) || agoraISO,
      }
      if (ja) equipe[onde] = reservado
      else equipe.push(reservado)
    }
  return equipe
}

/** Quem entra sem que a página lhe possa dizer a diária leva a da vaga. */
export const comDiarias = (vagas: readonly Vaga[], escalados: readonly Escalado[], pessoas: Pessoas): Escalado[] =>
  escalados.map(e => ({
    ...e,
    diariaCentavos: valor(e.diariaCentavos) || diariaDaVaga(vagaDaFuncao(vagas, e.funcao), pessoas.get(e.prestadorId)),
  }))
