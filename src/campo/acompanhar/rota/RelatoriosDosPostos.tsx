/*
 * Lists the stops where the supervisor has arrived, with the state of the report to the client and
 * the buttons to open, send, share or close it. Opening and sending are delegated to `relatorios`,
 * which comes from the parent; copying and disabling the link run here through their own
 * `useGravacao`. The two sources of work are joined into one busy flag, so a running action blocks
 * the buttons of all the rows. The access button stores a stop in state, and that stop mounts the
 * window of authorised addresses.
 */
import { useState } from 'react'
import { copiarQuandoChegar } from '@/data/aparelho/copiar'
import { useAgora } from '@/data/calendario/useAgora'
import { juntarClasses } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDaChamada } from '../../checklists/modelos/tratativa'
import {
  type ExecucaoVisita,
  horaDaVisita,
  type ParadaDaRota,
  podeEnviarRelatorio,
  type VisitaAoPosto,
} from '../../visitar/visitaEstado'
import type { RelatoriosDaRota } from '../relatorio/useRelatoriosDaRota'
import { desativarLinkDaVisita, linkValidoDaVisita } from '../relatorio/visitaEnvio'
import { rotuloDaVisitaNoPosto, situacaoDoEnvio } from '../relatorio/visitaPostoRelatorio'
import type { EnvioDoRelatorioDaVisita } from '../tipos'
import { QuemAbreORelatorio } from './QuemAbreORelatorio'

/**
 * Turns the state of a sending into the words shown in the row. A successful sending with origin
 * 'automatico' reads 'foi sozinho às …', and one with another origin reads 'enviado às …'. When
 * none of the three states applies, a visit whose report cannot be sent gives an empty text, which
 * the row filters out so that no loose ' · ' is left behind.
 */
function textoDoEnvio(envio: EnvioDoRelatorioDaVisita | null, agora: number, pode: boolean): string {
  const { situacao, erro } = situacaoDoEnvio(envio, agora)
  if (situacao === 'enviado')
    return `${envio?.ultimo?.origem === 'automatico' ? 'foi sozinho' : 'enviado'} às ${horaDaVisita(envio?.ultimo?.em)}`
  if (situacao === 'falhou') return `não saiu: ${erro}`
  if (situacao === 'enviando') return 'enviando…'
  return pode ? 'não enviado' : ''
}

interface Props {
  execucao: ExecucaoVisita
  paradas: readonly ParadaDaRota[]
  /**
   * Keyed by `postoId`; a stop without an entry has no visit and is left out of the list.
   */
  visitas: ReadonlyMap<string, VisitaAoPosto>
  relatorios: RelatoriosDaRota
}

/** O relatório de cada posto visitado: como foi ao cliente, e quem o pode abrir. */
export function RelatoriosDosPostos({ execucao, paradas, visitas, relatorios }: Props) {
  const agora = useAgora()
  // Holds the stop whose access window is open, or null when it is closed. Closing unmounts the
  // window, which drops the changed list and the typed address it kept.
  const [acesso, setAcesso] = useState<ParadaDaRota | null>(null)
  const { abrir, enviar, envioDe, carregando, naoLeu, andamento } = relatorios
  const link = useGravacao({ frase: mensagemDaChamada })
  // Covers the whole list and not one row: while stop A is being sent, the buttons of stop B are
  // disabled too.
  const ocupado = !!andamento || link.gravando
  // Arrival is the test, not completion, so a visit still under way already has its row.
  const comecadas = paradas.filter(({ postoId }) => visitas.get(postoId)?.chegadaEm)
  // This return has to stay below the hooks; above them, the number of hooks called would change
  // with the first arrival, which React does not allow.
  if (!comecadas.length) return null

  const copiar = ({ postoId }: ParadaDaRota) =>
    link.gravar(async () => {
      // Not awaited here: the pending promise goes straight to the copying helper, since browsers
      // may refuse a clipboard write that starts long after the click. If copying fails, the same
      // promise is awaited for the message, so the link is not requested twice and the user can
      // still copy it by hand.
      const endereco = linkValidoDaVisita(execucao.id, postoId)
      return (await copiarQuandoChegar(endereco))
        ? 'Link copiado — cole na conversa com o cliente. Ele vale 90 dias e só abre com o código mandado a um e-mail autorizado (botão Acesso).'
        : `Não consegui copiar. O link é: ${await endereco}`
    }, 'Não consegui pegar o link.')

  // Asks before acting, because the link already handed to the client stops opening at once.
  async function desativar({ postoId, postoNome }: ParadaDaRota) {
    const sim = await pedirConfirmacao({
      titulo: 'Desativar o link deste relatório?',
      tom: 'perigo',
      mensagem: 'O link para de abrir na hora. O próximo envio ao cliente cria um link novo.',
      detalhes: [{ rotulo: 'Posto', valor: postoNome }],
      aviso: 'Quem tiver o link não consegue mais abrir o relatório.',
      confirmar: 'Desativar o link',
      cancelar: 'Manter o link',
    })
    // A refusal ends here, before `gravar`, so no saving state or message appears.
    if (!sim) return
    await link.gravar(async () => {
      await desativarLinkDaVisita(execucao.id, postoId)
      return 'Link desativado.'
    }, 'Não consegui desativar o link.')
  }

  return (
    <section className="cartao">
      <h3 className="mb-1 font-semibold text-slate-900">Relatórios ao cliente</h3>
      <ul className="divide-y divide-slate-200">
        {comecadas.map(parada => {
          const { postoId, postoNome } = parada
          const visita = visitas.get(postoId)
          const envio = envioDe(postoId)
          // The same `pode` decides whether the send button exists and whether the text may say
          // 'não enviado', so the row does not announce a pending sending that it offers no way to
          // make.
          const { pode } = podeEnviarRelatorio(visita)
          const falhou = situacaoDoEnvio(envio, agora).situacao === 'falhou'
          // In the status text, a failed reading comes before loading, and both come before the
          // sending itself, because without that reading 'não enviado' could be untrue. The button
          // says 'Enviando…' just for the stop in `andamento`, and not while the step is
          // 'abrindo', since opening a report shares the same progress value.
          return (
            <li key={postoId} className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5">
              <div className="min-w-0 flex-1 basis-60">
                <p className="font-medium text-slate-900">{postoNome}</p>
                <p className={juntarClasses('text-sm', falhou ? 'text-red-700' : 'text-slate-600')}>
                  {[
                    rotuloDaVisitaNoPosto(visita),
                    naoLeu
                      ? 'não consegui conferir se já foi enviado'
                      : carregando
                        ? 'conferindo o envio…'
                        : textoDoEnvio(envio, agora, pode),
                  ]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
              </div>
              {/* biome-ignore lint/a11y/useSemanticElements: um fieldset traria a moldura do navegador. */}
              <div role="group" aria-label={postoNome} className="flex flex-wrap gap-1.5">
                <Botao variante="secundario" disabled={ocupado} onClick={() => void abrir(parada)}>
                  Relatório
                </Botao>
                {pode && (
                  <Botao variante="secundario" disabled={ocupado} onClick={() => void enviar(parada)}>
                    {andamento?.postoId === postoId && andamento.passo !== 'abrindo'
                      ? 'Enviando…'
                      : envio?.ultimo?.ok
                        ? 'Reenviar'
                        : 'Enviar'}
                  </Botao>
                )}
                {envio?.temLink && (
                  <>
                    <Botao
                      variante="fantasma"
                      disabled={ocupado}
                      title="Copiar o link do relatório (sem login) para mandar pelo WhatsApp — vale 90 dias depois do último envio"
                      onClick={() => copiar(parada)}
                    >
                      Link
                    </Botao>
                    <Botao
                      variante="fantasma"
                      disabled={ocupado}
                      title="Quem pode abrir o relatório pelo link (com código) e quem abriu"
                      onClick={() => setAcesso(parada)}
                    >
                      Acesso
                    </Botao>
                    <Botao
                      variante="fantasma"
                      disabled={ocupado}
                      title="Desativar o link: ele para de abrir na hora (o próximo envio cria outro)"
                      onClick={() => desativar(parada)}
                    >
                      desativar
                    </Botao>
                  </>
                )}
              </div>
            </li>
          )
        })}
      </ul>
      {acesso && <QuemAbreORelatorio execId={execucao.id} parada={acesso} aoFechar={() => setAcesso(null)} />}
    </section>
  )
}
