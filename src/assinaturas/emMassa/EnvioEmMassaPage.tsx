/*
 * Walks the user through sending one document to many people: choose the document, choose who
 * receives it, check the list, send. The page waits for settings and templates before mounting the
 * assistant, which then keeps the batch state, the sending state and the current step together.
 * Moving forward passes through a check of what is still missing. The list of recipients is frozen
 * on entering the checking step, and that same list is what gets sent.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type PedidoDeConfirmacao, pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useConfigAssinaturas } from '../ajustes/useConfigAssinaturas'
import { AvisoSemCanal } from '../pecas/AvisoSemCanal'
import { PassosDoEnvio } from '../pecas/PassosDoEnvio'
import type { AssinaturasConfig, ModeloDeAssinatura } from '../tipos'
import { useCapacidadesDeEnvio } from '../useCapacidadesDeEnvio'
import type { ConferenciaDoDestinatario } from './conferirDestinatarios'
import { PassoDaConferencia } from './PassoDaConferencia'
import { PassoDeQuemRecebe } from './PassoDeQuemRecebe'
import { PassoDoDocumentoDoLote } from './PassoDoDocumentoDoLote'
import { PassoDosResultados } from './PassoDosResultados'
import { useEnvioDoLote } from './useEnvioDoLote'
import { PASSO_DO_LOTE, PASSOS_DO_ENVIO_EM_MASSA, useLote } from './useLote'

/**
 * Replaces the usual question on leaving while a batch is going out, since what was already sent
 * can't be taken back by leaving.
 */
const PARAR_O_ENVIO: PedidoDeConfirmacao = {
  titulo: 'Parar o envio no meio?',
  mensagem:
    'Quem já recebeu fica com o documento. Para enviar a quem falta, monte o lote de novo: ninguém recebe duas vezes.',
  tom: 'atencao',
  confirmar: 'Parar e sair',
  cancelar: 'Continuar enviando',
}

interface Props {
  config: AssinaturasConfig
  modelos: readonly ModeloDeAssinatura[]
  modeloId: string
}

/**
 * Expects settings and templates already read, or at least attempted. It holds the whole draft in
 * its state, so unmounting it loses what was typed.
 */
function Assistente({ config, modelos, modeloId }: Props) {
  const capacidades = useCapacidadesDeEnvio()
  const lote = useLote({ config, capacidades, modelos, modeloId })
  const envio = useEnvioDoLote()
  // A snapshot, not a live view: it is recalculated each time the checking step is entered through
  // ir.
  const [conferidos, setConferidos] = useState<ConferenciaDoDestinatario[]>([])
  // Turns true after an attempt to move on with something missing, so nobody is warned about
  // blanks before trying.
  const [cobrado, setCobrado] = useState(false)
  const { passo, faltaAntesDe, carregando, erro, modelo, pdf, rascunho } = lote
  // Keeps the very first draft object for comparison by identity: as long as the draft is still
  // this object, nothing has been written.
  const [inicial] = useState(rascunho)
  const { enviando, resultados } = envio
  const prontos = conferidos.filter(({ ok }) => ok).length
  // Recalculated at each render, so a message disappears as soon as its blank is filled, without
  // another click.
  const faltas = cobrado ? faltaAntesDe(passo + 1) : []
  // As an effect event it sees the latest draft and model without making the effect run again
  // whenever they change.
  const comecarPeloModelo = useEffectEvent(() => {
    // O modelo pode só chegar à segunda tentativa: o que entretanto se escreveu fica.
    if (!modelo && rascunho === inicial) lote.usarModelo(modeloId)
  })
  // A yes or no instead of the list itself, so a repeated reading that brings a new array doesn't
  // trigger the effect.
  const chegouOModelo = modelos.some(({ id }) => id === modeloId)
  useEffect(() => {
    if (chegouOModelo) comecarPeloModelo()
  }, [chegouOModelo])
  // Asks while sending, or when a model or PDF was chosen and there are no results yet. Once the
  // batch has finished with results, leaving needs no question.
  usePerguntaAoSair({
    alterada: enviando || (!resultados.length && (!!modelo || !!pdf)),
    salvando: false,
    perguntar: enviando ? () => pedirConfirmacao(PARAR_O_ENVIO) : undefined,
  })

  // The step bar and the back and continue buttons come through here. With something missing
  // before the destination, the step stays and the messages appear; otherwise any earlier warning
  // is cleared and the step changes.
  function ir(destino: number) {
    const falta = faltaAntesDe(destino).length > 0
    setCobrado(falta)
    if (falta) return
    // Done before the change of step, so the checking step opens with the new list. Going back,
    // altering the recipients and returning recalculates it.
    if (destino === PASSO_DO_LOTE.conferir) setConferidos(lote.conferir())
    lote.irPara(destino)
  }
  // Changes step directly, without the check in ir, and does so first so that the results screen
  // is already up while the sending runs. The whole checked list goes along, including those not
  // ready, together with the refused lines.
  function enviar() {
    lote.irPara(PASSO_DO_LOTE.enviar)
    void envio.enviarLote(lote.lote, conferidos, lote.linhasRecusadas)
  }

  // The step bar can't lead to the sending step, which opens through the send button, and it is
  // locked while a batch is going out.
  return (
    <>
      <PassosDoEnvio
        passos={PASSOS_DO_ENVIO_EM_MASSA}
        atual={passo}
        aoIr={ir}
        podeIr={destino => !enviando && destino < PASSO_DO_LOTE.enviar && !faltaAntesDe(destino).length && !carregando}
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o cadastro')} />}
      <SecaoDaPagina className="flex flex-col gap-5">
        {passo === PASSO_DO_LOTE.documento && (
          <>
            <AvisoSemCanal capacidades={capacidades} />
            <PassoDoDocumentoDoLote lote={lote} modelos={modelos} />
          </>
        )}
        {passo === PASSO_DO_LOTE.quemRecebe &&
          (carregando ? <Esqueleto linhas={4} altura="h-14" /> : <PassoDeQuemRecebe lote={lote} />)}
        {passo === PASSO_DO_LOTE.conferir && <PassoDaConferencia lote={lote} conferidos={conferidos} />}
        {passo === PASSO_DO_LOTE.enviar && <PassoDosResultados titulo={lote.rascunho.titulo} envio={envio} />}
        {faltas.length > 0 && (
          <Aviso papel="alert">
            {faltas.map(falta => (
              <p key={falta}>{falta}</p>
            ))}
          </Aviso>
        )}
        <div className="flex flex-wrap justify-between gap-2">
          {passo > PASSO_DO_LOTE.documento && (
            <Botao variante="secundario" disabled={enviando} onClick={() => ir(passo - 1)}>
              {passo === PASSO_DO_LOTE.enviar ? 'Voltar à conferência' : 'Voltar'}
            </Botao>
          )}
          {passo < PASSO_DO_LOTE.conferir && (
            <Botao className="ml-auto" disabled={carregando} onClick={() => ir(passo + 1)}>
              Continuar
            </Botao>
          )}
          {passo === PASSO_DO_LOTE.conferir && (
            <Botao
              className="ml-auto"
              disabled={!prontos || enviando}
              // Nasce onde estava o "Continuar": o segundo de dois cliques nele não manda nada a ninguém.
              onClick={({ detail }) => detail < 2 && enviar()}
            >
              {`Enviar a ${prontos}`}
            </Botao>
          )}
        </div>
      </SecaoDaPagina>
    </>
  )
}

/** O mesmo documento a muita gente, um para cada pessoa. */
export function EnvioEmMassaPage() {
  const { config, carregando, erro } = useConfigAssinaturas()
  const modelos = useCollection('assinaturas_modelos')
  const [parametros] = useParametrosDaUrl()
  // Depois de aberto, uma leitura que se repete não leva o que já se escreveu.
  const [abriu, setAbriu] = useState(false)
  // A latch set during render: once both readings have ended it stays true, so a later reload
  // doesn't swap the assistant for the skeleton and throw the draft away. A reading that ended in
  // error opens it too, with the warnings above.
  if (!abriu && !carregando && !modelos.carregando) setAbriu(true)
  return (
    <Pagina>
      <TituloDaPagina subtitulo="O mesmo documento a muita gente: cada pessoa recebe e assina o seu." />
      {erro && <Aviso>Não consegui ler os ajustes das assinaturas: valem os padrões.</Aviso>}
      {modelos.erro && <ErroComTentar mensagem={mensagemDeErro(modelos.erro, 'ler os modelos')} />}
      {abriu ? (
        <Assistente
          config={config}
          modelos={modelos.data.filter(({ ativo }) => ativo !== false)}
          modeloId={parametros.get('modelo') ?? ''}
        />
      ) : (
        <Esqueleto linhas={4} altura="h-20" />
      )}
    </Pagina>
  )
}
