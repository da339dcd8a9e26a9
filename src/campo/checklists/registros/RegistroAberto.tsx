/*
 * Shows one stored checklist in a drawer, with its signature and corrective actions, and offers
 * printing, sending to the client and opening an action plan. Three reads hang on the same id: the
 * execution, its signature and the actions that point to it. The execution and the signature are
 * merged before being parsed, and the result feeds both the screen and the printout. Printing
 * waits for the signature and action reads, while sending and opening the plan share one saving
 * state that disables both buttons.
 */
import { onde } from '@nuvem/cliente/banco'
import { ListChecks, Mail, Printer } from 'lucide-react'
import { useState } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { FotoGuardada, VideoGuardado } from '@/data/fotos/FotoGuardada'
import { estadoDasLeituras, porQueNaoAparece } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { ParaConferir } from '@/data/offline/ParaConferir'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { lerAcao } from '../acoes'
import { comAssinatura, lerExecucao } from '../checklistMotor'
import { cuidaDosChecklists } from '../direitos'
import { abrirPlanoDeAcao } from '../modelos/tratativa'
import { mandarRelatorioDoChecklist } from '../relatorio/chamadas'
import { type ComoMostrar, RelatorioDoChecklist } from '../relatorio/RelatorioDoChecklist'
import { imprimirChecklist } from './imprimir'

/**
 * The report puts these nodes straight into lists, so the key has to be set here; without it React
 * could not tell one photo from another.
 */
const MOSTRAR: ComoMostrar = {
  foto: (caminho, titulo) => <FotoGuardada key={caminho} caminho={caminho} alt={titulo} className="size-28" />,
  video: (caminho, titulo) => <VideoGuardado key={caminho} caminho={caminho} alt={titulo} className="h-28" />,
}

export function RegistroAberto({ id, aoFechar }: { id: string; aoFechar: () => void }) {
  const notify = useToast()
  const { ator } = useAuth()
  const identidade = useIdentidadeVisual()
  const { data: guardada, carregando, erro, semCopia } = useDoc('checklists_execucoes', id)
  // The signature document has the same id as the execution. A null id is passed until the
  // execution is known to carry a signature, so unsigned checklists ask for none.
  const daAssinatura = useDoc('checklists_assinaturas', guardada?.assinatura ? id : null)
  const dasAcoes = useCollection('checklists_acoes', onde('execId', '==', id))
  const [imprimindo, setImprimindo] = useState(false)
  // A failure is shown with the error's own message, so whatever the calls below throw must
  // already be readable by a person.
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  // This also runs while the document has not arrived. `itens` is filtered below without a guard,
  // so lerExecucao must return a list even then, and the drawer tests `guardada` to know whether
  // there is something to show.
  const execucao = lerExecucao(comAssinatura(guardada, daAssinatura.data), id)
  const acoes = dasAcoes.data.map(acao => lerAcao(acao))
  const { checklistNome, em, funcionarioNome, postoNome, clienteNome, itens } = execucao
  // Guards the plan and the sending buttons; printing is offered to whoever can see the record.
  const central = !!ator && cuidaDosChecklists(ator)
  // Compared with the number of actions to offer the plan: 3 failed items and 2 actions show the
  // button, 3 and 3 hide it. Cancelled actions count as actions here.
  const falhos = itens.filter(({ resultado }) => resultado === 'nao-conforme').length

  // Sem elas, o papel diria que ninguém assinou nem corrigiu.
  const lerOPapel = useDepoisDeLer(estadoDasLeituras(daAssinatura, dasAcoes), () => ({
    execucao,
    acoes,
    marca: marcaDaIdentidade(identidade),
  }))
  // The call comes before any other wait, so the window still opens within the click. The answer
  // is null on success or a sentence to show.
  async function imprimir() {
    setImprimindo(true)
    const erro = await imprimirChecklist(lerOPapel)
    if (erro) notify(erro, 'error')
    setImprimindo(false)
  }

  // The sentence on success uses the masked recipient returned by the server, so the full address
  // is not needed on this screen.
  const mandar = () =>
    gravar(async () => `Relatório enviado a ${(await mandarRelatorioDoChecklist(id)).paraMascarado}.`)
  const abrirPlano = () =>
    gravar(async () => {
      await abrirPlanoDeAcao(id)
      return 'Plano de ação aberto.'
    })

  // Empty parts are filtered out, so a missing instant leaves no stray joining word in the
  // subtitle.
  const quando = [diaBr(em), horaDoInstante(em)].filter(Boolean).join(' às ')
  // The document is tested before the loading flag: once it is there it stays visible, and the
  // reason for its absence appears only after loading ends without it.
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      largura="max-w-[44rem]"
      titulo={guardada ? checklistNome : 'Checklist'}
      subtitulo={[quando, funcionarioNome, postoNome || clienteNome].filter(Boolean).join(' · ')}
      rodape={
        guardada && (
          <>
            {central && falhos > acoes.length && (
              <Botao
                variante="secundario"
                icone={<ListChecks aria-hidden size={16} />}
                disabled={gravando}
                onClick={abrirPlano}
              >
                Abrir plano de ação
              </Botao>
            )}
            {central && (
              <Botao variante="secundario" icone={<Mail aria-hidden size={16} />} disabled={gravando} onClick={mandar}>
                Enviar ao cliente
              </Botao>
            )}
            <Botao icone={<Printer aria-hidden size={16} />} disabled={imprimindo} onClick={imprimir}>
              Imprimir
            </Botao>
          </>
        )
      }
    >
      {guardada ? (
        <>
          {guardada.relatorio?.enviadoEm && (
            <Aviso gravidade="info" className="mb-4">
              Enviado ao cliente em {dataHoraBrAs(guardada.relatorio.enviadoEm)}, a {guardada.relatorio.paraMascarado}.
            </Aviso>
          )}
          <ParaConferir pontos={guardada.paraConferir ?? []} />
          <RelatorioDoChecklist execucao={execucao} acoes={acoes} mostrar={MOSTRAR} />
        </>
      ) : carregando ? (
        <Esqueleto linhas={6} altura="h-8" />
      ) : (
        <p className="text-slate-600">{porQueNaoAparece({ erro, semCopia }, 'este checklist')}</p>
      )}
    </Gaveta>
  )
}
