/*
 * Runs the bank reconciliation screen and decides which of its views is showing. useConciliacao
 * holds the accounts, banners and open session; useExtratoLido builds on it and holds the
 * statement just read from a file or from the bank. With neither a session nor a statement, the
 * accounts are listed; a saved session takes precedence over a statement on screen. Leaving with
 * an unsaved file asks first.
 */
import { ArrowLeft, Upload } from 'lucide-react'
import { useRef } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ConciliacaoSalva } from './ConciliacaoSalva'
import { ExtratoNaTela } from './ExtratoNaTela'
import { JanelaDasContasDoArquivo } from './JanelaDasContasDoArquivo'
import { useConciliacao } from './useConciliacao'
import { useExtratoLido } from './useExtratoLido'
import { VisaoDasContas } from './VisaoDasContas'

/**
 * Shared by the back button and usePerguntaAoSair, so both exits ask the same question.
 */
const sairSemGuardar = () =>
  pedirConfirmacao({
    titulo: 'Sair sem guardar o extrato?',
    mensagem:
      'O que já foi conciliado fica. As outras linhas só estão nesta tela: para continuar depois, use "Guardar e conciliar".',
    tom: 'atencao',
    confirmar: 'Sair sem guardar',
    cancelar: 'Continuar aqui',
  })

export function ConciliacaoPage() {
  const tela = useConciliacao()
  const { lido, guardando, escolhaNoArquivo, ...acoes } = useExtratoLido(tela)
  // guardarAndamento serves twice, as the save action of ExtratoNaTela and as the retry of the
  // error banners, so an error put in tela.faixas is retried by saving.
  const { lerArquivo, lerDoBanco, guardarAndamento, sair } = acoes
  // The visible import button opens the file picker by clicking this input through the ref.
  const seletor = useRef<HTMLInputElement>(null)
  const { sessaoId } = tela
  const numExtrato = !!(sessaoId || lido)
  // True just for a file that was read, not yet stored and outside a session. A statement read
  // from the bank never counts, nor does anything open for a viewer without ator.
  const porGuardar = !!tela.ator && !sessaoId && lido?.fonte === 'arquivo' && !lido.guardado
  usePerguntaAoSair({ alterada: porGuardar, salvando: guardando, perguntar: sairSemGuardar })
  // An error with accounts already loaded still leaves the views working; without any accounts,
  // the import button and the accounts list are withheld and the error message remains.
  const semAsContas = !!tela.erro && !tela.contas.length

  // The order of the tests matters: loading comes first, then a saved session, and the statement
  // on screen last. The keys remount the view when another session or another reading comes in, so
  // local state doesn't carry over.
  function corpo() {
    if (tela.carregando) return <Esqueleto linhas={5} altura="h-20" />
    if (sessaoId) return <ConciliacaoSalva key={sessaoId} id={sessaoId} tela={tela} />
    if (semAsContas) return null
    if (!lido) return <VisaoDasContas tela={tela} aoLerDoBanco={lerDoBanco} />
    return (
      <ExtratoNaTela
        key={lido.lidoEm}
        tela={tela}
        lido={lido}
        guardando={guardando}
        aoEscolherConta={acoes.escolherConta}
        aoGuardar={guardarAndamento}
        antesDeResolver={acoes.guardarAntesDeResolver}
      />
    )
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Conciliação bancária"
        subtitulo="O extrato do banco ao lado do que o sistema tem a receber, a pagar e a transferir."
        acoes={
          <>
            {numExtrato && (
              <Botao
                variante="fantasma"
                icone={<ArrowLeft aria-hidden size={16} />}
                disabled={guardando}
                onClick={async () => (!porGuardar || (await sairSemGuardar())) && sair()}
              >
                Voltar às contas
              </Botao>
            )}
            {tela.ator && !tela.carregando && !semAsContas && (
              <>
                <Botao
                  variante={numExtrato ? 'secundario' : 'primario'}
                  icone={<Upload aria-hidden size={16} />}
                  disabled={guardando}
                  onClick={() => seletor.current?.click()}
                >
                  Importar extrato
                </Botao>
                <SeletorDeArquivo
                  ref={seletor}
                  accept=".ofx,.qfx,.txt"
                  aria-label="Arquivo OFX do extrato"
                  aoEscolher={([arquivo]) => lerArquivo(arquivo)}
                />
              </>
            )}
          </>
        }
      />
      {tela.erro && <ErroComTentar mensagem={mensagemDeErro(tela.erro, 'ler os extratos')} />}
      {tela.faixas.map(({ tom, texto }) =>
        tom === 'erro' ? (
          <ErroComTentar key={texto} mensagem={texto} aoTentar={guardarAndamento} />
        ) : (
          <Aviso key={texto} papel="status" gravidade={tom === 'ok' ? 'certo' : 'info'}>
            {texto}
          </Aviso>
        ),
      )}
      {corpo()}
      {escolhaNoArquivo.extratos.length > 0 && <JanelaDasContasDoArquivo {...escolhaNoArquivo} />}
    </Pagina>
  )
}
