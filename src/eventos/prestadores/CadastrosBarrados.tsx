/*
 * Lets the coordination decide on registrations made through the public link and held back because
 * the face resembled someone else's. One component lists the cases still without a decision and
 * the other those refused, which can be released again. Each decision follows the same path: a
 * confirmation, a server action by the id of the case, and a closing message, all inside `gravar`.
 * While one is being saved, `gravando` disables the buttons of that list, so two decisions cannot
 * be started from it at once.
 */
import { onde } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import type { BloqueioDeCadastro } from '../tipos'
import { acaoDoPrestador } from './acaoDoPrestador'
import {
  parecidoCom,
  perguntaDaFotoMelhor,
  perguntaDeAceitar,
  perguntaDeLiberar,
  perguntaDeNaoAceitar,
  recadoDaFotoMelhor,
} from './perguntasDosBarrados'
import { Retrato } from './Retrato'
import { usePrimeiros } from './usePrimeiros'

/**
 * Shared by both lists, since releasing a case has the same outcome whether it was pending or
 * refused.
 */
const FOI_LIBERADO = 'Liberado — peça para a pessoa refazer o cadastro pelo link.'

/**
 * Pending means `decisao` is null. A released case may still be among them: the list marks it with
 * a badge until the link is used.
 */
export const useCadastrosBarrados = () => useCollection('cadastro_bloqueios', onde('decisao', '==', null))

/** Quem a coordenação não aceitou: sem esta lista, ninguém poderia voltar atrás, e a pessoa tentaria em vão. */
export function CadastrosNaoAceitos() {
  const { data } = useCollection('cadastro_bloqueios', onde('decisao', '==', 'recusado'))
  const { gravar, gravando } = useGravacao()
  // Latest decision first, compared as text. A case with no decision date counts as an empty
  // string and sinks to the end.
  const casos = data.toSorted((a, b) => ((a.decididoEm ?? '') < (b.decididoEm ?? '') ? 1 : -1))
  // At first only ten are drawn, but the number in the summary line counts every refused case.
  const { aVista, botaoDoResto } = usePrimeiros(casos, 10)
  if (!casos.length) return null

  // Returning null after a "no" leaves the callback before the server action, with no success
  // message to give.
  const liberar = (caso: BloqueioDeCadastro) =>
    gravar(async () => {
      if (!(await pedirConfirmacao(perguntaDeLiberar(caso)))) return null
      await acaoDoPrestador({ acao: 'liberarBloqueio', bloqueioId: caso.id })
      return FOI_LIBERADO
    }, 'liberar o link')

  return (
    <details>
      <summary className="alvo flex cursor-pointer items-center text-sm font-medium text-marca-700">
        Cadastros não aceitos ({casos.length})
      </summary>
      <ul className="divide-y divide-slate-100 text-sm">
        {aVista.map(caso => (
          <li key={caso.id} className="flex flex-wrap items-center gap-x-4 gap-y-1 py-1.5">
            <span className="min-w-0 flex-1 basis-56">
              <span className="block font-medium text-slate-900">{caso.nome}</span>
              <span className="block text-slate-600 tabular-nums">
                {[
                  caso.cpfMascarado,
                  caso.decididoPor && `decidido por ${caso.decididoPor}`,
                  dataHoraBr(caso.decididoEm),
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </span>
            </span>
            <Botao
              variante="escritorio"
              aria-label={`Liberar ${caso.nome}`}
              disabled={gravando}
              onClick={() => void liberar(caso)}
            >
              Liberar
            </Botao>
          </li>
        ))}
      </ul>
      {botaoDoResto}
    </details>
  )
}

/** Quem se cadastrou pelo link e o rosto pareceu o de outra pessoa. */
export function CadastrosBarrados() {
  const { ator } = useAuth()
  const { data } = useCadastrosBarrados()
  const { gravar, gravando } = useGravacao()
  // Newest attempt first, by the text of `em`.
  const casos = data.toSorted((a, b) => (a.em < b.em ? 1 : -1))
  const { aVista, botaoDoResto } = usePrimeiros(casos)
  if (!casos.length) return null

  // One button, two outcomes, chosen by `temCadastro`. With registration data kept in the case,
  // the record is created straight away; without it there is nothing to create from, so the link
  // is released for the person to fill in again. The question asked and the label of the button
  // follow the same flag, and the three must stay in step.
  const aceitar = (caso: BloqueioDeCadastro) =>
    gravar(async () => {
      if (!(await pedirConfirmacao(caso.temCadastro ? perguntaDeAceitar(caso) : perguntaDeLiberar(caso)))) return null
      // This branch has to return, or a case without registration data would go on to the
      // acceptance below.
      if (!caso.temCadastro) {
        await acaoDoPrestador({ acao: 'liberarBloqueio', bloqueioId: caso.id })
        return FOI_LIBERADO
      }
      await acaoDoPrestador({ acao: 'aceitarBloqueio', bloqueioId: caso.id })
      return `${caso.nome} cadastrado — já pode fazer check-in.`
    }, 'criar a ficha')
  // Releases the link and then opens a WhatsApp conversation with the request for a better photo.
  // The message is opened only after the release has succeeded, so nobody is invited to a link
  // that is still blocked.
  const pedirFoto = (caso: BloqueioDeCadastro) =>
    gravar(async () => {
      if (!(await pedirConfirmacao(perguntaDaFotoMelhor(caso)))) return null
      // A janela abre no clique: depois da resposta do servidor, o navegador a barraria.
      const conversa = window.open('', '_blank')
      // If the release fails, the blank tab opened above is closed, and the error is thrown again
      // so that `gravar` still sees the failure instead of a success message.
      try {
        await acaoDoPrestador({ acao: 'liberarBloqueio', bloqueioId: caso.id })
      } catch (erro) {
        conversa?.close()
        throw erro
      }
      const endereco = linkDoWhatsApp(recadoDaFotoMelhor(caso.nome), caso.telefone)
      // `window.open` gives null when the browser blocks the tab. The conversation then replaces
      // the current page, so the message is still reached.
      if (conversa) conversa.location.href = endereco
      else location.href = endereco
      return 'Liberado e recado aberto no WhatsApp.'
    }, 'liberar o link')
  // The name of the signed-in user appears only in the question; the action itself carries just
  // the id of the case.
  const naoAceitar = (caso: BloqueioDeCadastro) =>
    gravar(async () => {
      if (!(await pedirConfirmacao(perguntaDeNaoAceitar(caso, ator?.nome ?? '')))) return null
      await acaoDoPrestador({ acao: 'recusarBloqueio', bloqueioId: caso.id })
      return 'Registrado: cadastro não aceito.'
    }, 'registrar a decisão')

  return (
    <Cartao>
      <CabecalhoDoCartao apoio="O rosto de quem se cadastrou pelo link parece o de alguém que já tem ficha.">
        Cadastros barrados ({casos.length})
      </CabecalhoDoCartao>
      <ul className="divide-y divide-slate-100">
        {aVista.map(caso => (
          <li key={caso.id} className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
            <Retrato nome={caso.nome} url={caso.fotoTentativaUrl} tamanho={56} />
            <div className="min-w-0 flex-1 basis-56 text-sm">
              <p className="flex flex-wrap items-center gap-2 font-medium text-slate-900">
                {caso.nome}
                {caso.liberadoEm && !caso.liberadoUsadoEm && <Selo tom="info">link liberado</Selo>}
              </p>
              <p className="text-slate-600 tabular-nums">
                {[caso.cpfMascarado, caso.telefone, dataHoraBr(caso.em)].filter(Boolean).join(' · ')}
              </p>
              {parecidoCom(caso) && <p className="text-amber-800">{parecidoCom(caso)}</p>}
            </div>
            <div className="flex flex-wrap gap-2">
              <Botao variante="escritorio" disabled={gravando} onClick={() => void naoAceitar(caso)}>
                Não aceitar
              </Botao>
              <Botao variante="escritorio" disabled={gravando} onClick={() => void pedirFoto(caso)}>
                Refazer (foto melhor)
              </Botao>
              <Botao disabled={gravando} onClick={() => void aceitar(caso)}>
                {caso.temCadastro ? 'Cadastrar agora' : 'Liberar o link'}
              </Botao>
            </div>
          </li>
        ))}
      </ul>
      {botaoDoResto}
    </Cartao>
  )
}
