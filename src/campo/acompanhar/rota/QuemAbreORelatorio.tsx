/*
 * Lists the e-mail addresses that may open the visit report of one stop, with when they opened it,
 * and lets the user add or remove addresses. The first list comes from a reading made for the
 * execution and the stop. After a change, the list returned by the authorising call takes its
 * place on screen, so no second reading is requested here. Adding and removing go through one
 * function, whose saving flag disables the buttons and is passed to the window.
 */
import { type FormEvent, useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDaChamada } from '../../checklists/modelos/tratativa'
import type { ParadaDaRota } from '../../visitar/tipos'
import { autorizarLeitorDaVisita, verLinkDaVisita } from '../relatorio/visitaEnvio'

interface Props {
  execId: string
  parada: ParadaDaRota
  aoFechar: () => void
}

export function QuemAbreORelatorio({ execId, parada, aoFechar }: Props) {
  const { postoId, postoNome } = parada
  const { atual } = useLeitura(`${execId}/${postoId}`, () => verLinkDaVisita(execId, postoId))
  // With no reading yet, both names come out undefined, and that pair of undefined values is what
  // draws the skeleton.
  const { valor: dados, erro } = atual ?? {}
  // Null means nothing has been changed since the window opened. An empty array is a real answer,
  // left after the last address is removed, and `??` keeps it instead of going back to the list
  // first read.
  const [mudados, setMudados] = useState<string[] | null>(null)
  const [email, setEmail] = useState('')
  const { gravar, gravando } = useGravacao({ frase: mensagemDaChamada })
  // Both lists default to empty. With authorised [a, b] and openers [b, c], the rows show a as not
  // opened and b with its time, while c goes to the sentence below the list.
  const { autorizados = [], abriram = [] } = dados?.quemAbre ?? {}

  // Passes on the result of `gravar`, which the form awaits to decide whether to empty its field.
  const mudar = (quem: string, remover: boolean) =>
    gravar(async () => {
      // A removed address can still have access through the client's record, so the answer's
      // `aindaAbre` picks between two messages; saying that access had ended would be false in
      // that case.
      const { autorizados: agora, aindaAbre } = await autorizarLeitorDaVisita(execId, postoId, quem, remover)
      setMudados(agora)
      if (!remover) return `${quem} já pode abrir este relatório.`
      return aindaAbre
        ? `${quem} saiu desta lista, mas ainda abre o relatório: está no cadastro do cliente. Tire-o também de lá.`
        : `${quem} já não abre este relatório.`
    })

  // The field is emptied on a truthy result alone, so after any other outcome the typed address
  // stays there to be corrected or sent again.
  async function acrescentar(evento: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    evento.preventDefault()
    if (await mudar(email.trim(), false)) setEmail('')
  }

  return (
    <Janela open title="Quem abre este relatório" subtitulo={postoNome} salvando={gravando} aoFechar={aoFechar}>
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-600">
          Abrem pelo link, com um código mandado ao e-mail. Também abre quem está marcado no cadastro do cliente para
          receber ou abrir relatórios.
        </p>
        {erro && <Aviso gravidade="impede">{mensagemDaChamada(erro, 'Não consegui ler quem pode abrir.')}</Aviso>}
        {!dados && !erro && <Esqueleto linhas={3} altura="h-10" />}
        {dados && (
          <>
            <ul aria-label="Podem abrir" className="divide-y divide-slate-200">
              {(mudados ?? autorizados).map(quem => {
                const abriu = abriram.find(dele => dele.email === quem)
                return (
                  <li key={quem} className="flex items-center gap-2 py-1.5">
                    <span className="min-w-0 flex-1">
                      <span className="block truncate text-slate-900">{quem}</span>
                      <span className="text-sm text-slate-600">
                        {abriu ? `abriu em ${dataHoraBrAs(abriu.em)}` : 'ainda não abriu'}
                      </span>
                    </span>
                    <BotaoRemover
                      rotulo="Tirar"
                      aria-label={`Tirar ${quem}`}
                      disabled={gravando}
                      onClick={() => void mudar(quem, true)}
                    />
                  </li>
                )
              })}
            </ul>
            {abriram.some(({ email: quem }) => !(mudados ?? autorizados).includes(quem)) && (
              <p className="text-sm text-slate-600">
                Também abriram:{' '}
                {abriram
                  .filter(({ email: quem }) => !(mudados ?? autorizados).includes(quem))
                  .map(({ email: quem, em }) => `${quem} (${dataHoraBrAs(em)})`)
                  .join(', ')}
                .
              </p>
            )}
            <form onSubmit={acrescentar} className="flex flex-wrap items-end gap-2">
              <CampoForm label="Deixar mais um e-mail abrir" className="min-w-0 flex-1 basis-60">
                <CampoTexto type="email" required value={email} aoMudar={setEmail} />
              </CampoForm>
              <Botao type="submit" disabled={gravando}>
                Autorizar
              </Botao>
            </form>
          </>
        )}
      </div>
    </Janela>
  )
}
