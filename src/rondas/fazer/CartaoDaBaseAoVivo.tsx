/*
 * Shows whether the vehicle is now where the open window wants it. The execution and the round
 * give the rule in force, situacaoNoPontoAgora judges the trail and the newest position against
 * it, and what it returns feeds the badge, the list of allowed points and the no-signal warning.
 * The clock from useAgora drives the recalculation, so the card changes as time passes even with
 * no new data. The compact form keeps the badge and the title of the warning and drops the rest.
 */
import type { EstadoDoRastreador } from '@/comunicacao/posicao/estadoDoRastreador'
import { paraMs } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { formatarDistancia, formatarMinutosDoRastro } from '@/data/mapa/rastro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { dizerSituacaoDaBase } from '../acompanhar/situacaoDaBase'
import { janelasEmCurso } from '../baseamento/minutosDasJanelas'
import { situacaoNoPontoAgora, soPosicaoImprecisa } from '../baseamento/pontoBase'
import type { ExecucaoRonda, PosicaoDaRonda, Ronda } from '../tipos'
import { avisoSemNoticia, GRAVIDADE_DA_NOTICIA } from './noticiasDoAparelho'
import { regraDaExecucao } from './rondaRegra'

/**
 * A missing position or time counts as 0, so any dated position beats it. On a tie the first one
 * wins, which here is the round's own, and with neither the result is null.
 */
const maisNova = (a: PosicaoDaRonda | null | undefined, b: PosicaoDaRonda | null | undefined) =>
  (paraMs(a?.em) ?? 0) >= (paraMs(b?.em) ?? 0) ? (a ?? null) : (b ?? null)

interface Props {
  ronda: Ronda
  execucao: ExecucaoRonda | null
  compacto?: boolean
  /** A posição ao vivo de quem a começou, que pode ser mais nova que a da ronda. */
  posicaoDaEquipe?: PosicaoDaRonda | null
  /** O telefone de quem está no ponto diz o que se passa com ele, e o que fazer. */
  noTelefone?: { fila: EstadoDoRastreador | null }
}

/** Se a viatura está agora onde a janela aberta a quer. */
export function CartaoDaBaseAoVivo({ ronda, execucao, compacto, posicaoDaEquipe, noTelefone }: Props) {
  const agoraMs = useAgora()
  // Comes after useAgora because hooks must run in the same order on every render, with or without
  // an execution.
  if (!execucao) return compacto ? null : <p className="text-sm text-slate-600">Ninguém está neste ponto base agora.</p>
  // The checkpoints and windows come from the execution together with the round, and the same pair
  // feeds both calculations below, so the badge and the remaining time speak of the same windows.
  const { checkpoints, janelasBase } = regraDaExecucao(execucao, ronda)
  const agora = situacaoNoPontoAgora({
    janelas: janelasBase,
    diasSemana: ronda.diasSemana,
    pontos: checkpoints,
    trilha: execucao.trilha ?? [],
    iniciadaEm: execucao.iniciadaEm,
    agoraMs,
    ultimaPosicao: maisNova(execucao.ultimaPosicao, posicaoDaEquipe),
  })
  const { situacao, pontoAtual, permitidos, minutosSemSinal } = agora
  const { tom, texto } = dizerSituacaoDaBase(agora)
  const imprecisa = soPosicaoImprecisa(agora)
  // The compact card shows no windows, so the calculation is skipped and the empty list renders
  // nothing.
  const emCurso = compacto
    ? []
    : janelasEmCurso({ janelas: janelasBase, pontos: checkpoints, execucoes: [execucao], agoraMs })
  // Stays false unless the situation is 'sem-sinal'. The presence of noTelefone, even with a null
  // queue, is what makes the warning speak to the guard; elsewhere it is addressed to whoever is
  // watching.
  const semNoticia =
    situacao === 'sem-sinal' &&
    avisoSemNoticia({
      minutosSemPosicao: minutosSemSinal,
      imprecisa,
      fila: noTelefone?.fila,
      falaComOVigilante: !!noTelefone,
    })
  return (
    <section aria-label="Ponto base agora" className="flex flex-col gap-2">
      <p>
        <Selo tom={tom}>{texto}</Selo>
      </p>
      {emCurso.map(({ janela, indice, total, faltamMin }) => (
        <p key={janela.id} className="text-sm text-slate-700 tabular-nums">
          Janela {total > 1 && `${indice} de ${total}, `}
          {janela.inicio}–{janela.fim}: termina em {formatarMinutosDoRastro(faltamMin)}
        </p>
      ))}
      {!compacto && !pontoAtual && permitidos.length > 0 && (
        <ul className="text-sm text-slate-700">
          {permitidos.map(({ id, nome, distM }) => (
            <li key={id}>
              {nome}
              {distM !== null && !imprecisa && ` · a ${formatarDistancia(distM)}`}
            </li>
          ))}
        </ul>
      )}
      {semNoticia && (
        <Aviso gravidade={GRAVIDADE_DA_NOTICIA[semNoticia.tom]}>
          {compacto ? (
            semNoticia.titulo
          ) : (
            <>
              <strong>{semNoticia.titulo}</strong>
              <p>{semNoticia.texto}</p>
            </>
          )}
        </Aviso>
      )}
    </section>
  )
}
