/*
 * Offers the batch actions for the marked documents, shows how far a running batch has got and
 * tells what came of it. A click hands `marcados` to the `agir` of `useAcaoEmLote`; its
 * `andamento` takes the place of the action bar during the run, and its `resultado` fills the
 * notice afterwards. Archiving may take a detour: if a target is still in progress, a window opens
 * first, and its confirmation starts the batch with a reason. When the batch ends the marks are
 * cleared, but the notice stays, since it lives in the hook's state and not in the marks.
 */
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { situacaoAtual } from '../../envelope/situacao'
import type { Envelope } from '../../tipos'
import { JanelaDeArquivamento } from '../janelas/JanelaDeArquivamento'
import { AvisoDoLote } from './AvisoDoLote'
import { alvosDaAcaoEmLote } from './acoesEmLote'
import { useAcaoEmLote } from './useAcaoEmLote'

interface Props {
  marcados: readonly Envelope[]
  arquivados: boolean
  /**
   * Called by the button and also after a batch ends, even when some documents were skipped; the
   * notice is then what still names them.
   */
  aoDesmarcar: () => void
}

/** Abrir um documento, começar outro ou mudar de aba: a lista some, e com ela o que se fazia. */
const SAEM_DA_LISTA = ['doc', 'novo', 'aba']

const PARAR_O_LOTE = {
  titulo: 'Parar no meio?',
  mensagem: 'O que já foi feito fica feito; os outros documentos marcados não mudam.',
  tom: 'atencao',
  confirmar: 'Parar e sair',
  cancelar: 'Continuar',
} as const

/**
 * Judged by the clock and not by the stored `situacao` alone: a document whose deadline has passed
 * counts as expired, so it does not open the cancelling window.
 */
const estaEmCurso = (envelope: Envelope): boolean => situacaoAtual(envelope, new Date().toISOString()) === 'em_curso'

/** O que se faz aos documentos marcados, e o que deu. */
export function AcoesDosMarcados({ marcados, arquivados, aoDesmarcar }: Props) {
  const lote = useAcaoEmLote()
  const [parametros] = useParametrosDaUrl()
  usePerguntaAoSair({
    alterada: !!lote.andamento,
    salvando: false,
    // Only these three parameters count as leaving. Going from no `doc` to `doc=x` compares 'x'
    // with null and returns true; a change to some other parameter returns false and the batch
    // goes on unasked.
    saiDoRegistro: ({ search }) => {
      const novos = new URLSearchParams(search)
      return SAEM_DA_LISTA.some(nome => novos.get(nome) !== parametros.get(nome))
    },
    perguntar: () => pedirConfirmacao(PARAR_O_LOTE),
  })
  // Null keeps the window closed. The ids in progress are fixed at the click, so the ones that get
  // the reason are the ones the window counted.
  const [aArquivar, setAArquivar] = useState<{ alvos: Envelope[]; emCurso: ReadonlySet<string> } | null>(null)

  function arquivar() {
    // `agir` makes this same selection again when it runs; here it serves to count. Documents
    // already archived fall out, so the window does not count them.
    const { alvos } = alvosDaAcaoEmLote('arquivar', marcados, Date.now())
    const emCurso = new Set(alvos.filter(estaEmCurso).map(({ id }) => id))
    // With five targets and one in progress, the window opens with 5 and 1. With none in progress
    // the batch starts at once, and the default `motivoDe` sends null for each.
    if (emCurso.size) setAArquivar({ alvos, emCurso })
    else void lote.agir('arquivar', marcados).then(aoDesmarcar)
  }

  // Closes the window before the batch starts. A document that came into progress after the window
  // opened is not in `emCurso`, so it goes with null instead of the reason.
  function arquivarECancelar(motivo: string | null) {
    const emCurso = aArquivar?.emCurso
    setAArquivar(null)
    // Só os que se disse que seriam cancelados levam o motivo: sem ele, o servidor recusa cancelar qualquer outro.
    void lote.agir('arquivar', marcados, ({ id }) => (emCurso?.has(id) ? motivo : null)).then(aoDesmarcar)
  }

  // The bar is hidden while `andamento` is set, so a second batch cannot be started from it during
  // the first.
  const { andamento, resultado } = lote
  return (
    <>
      {resultado && <AvisoDoLote resultado={resultado} aoFechar={lote.esquecerResultado} />}
      {andamento && (
        <div className="flex items-center gap-3 rounded-lg border border-slate-200 bg-white px-3 py-2 text-sm">
          <span role="status" className="flex-1 tabular-nums">
            {andamento.feitos} de {andamento.total}…
          </span>
          <Botao variante="secundario" onClick={lote.parar}>
            Parar
          </Botao>
        </div>
      )}
      {marcados.length > 0 && !andamento && (
        <div className="sticky top-2 z-3 flex flex-wrap items-center gap-2 rounded-lg border border-marca-200 bg-marca-50 px-3 py-2 text-sm">
          <span role="status" className="mr-auto font-medium text-marca-900">
            {quantidadeComNome(marcados.length, 'documento marcado', 'documentos marcados')}
          </span>
          {arquivados ? (
            <Botao variante="secundario" onClick={() => void lote.agir('restaurar', marcados).then(aoDesmarcar)}>
              Restaurar
            </Botao>
          ) : (
            <>
              <Botao variante="secundario" onClick={() => void lote.agir('lembrar', marcados).then(aoDesmarcar)}>
                Lembrar
              </Botao>
              <Botao variante="secundario" onClick={arquivar}>
                Arquivar
              </Botao>
            </>
          )}
          <Botao variante="fantasma" onClick={aoDesmarcar}>
            Desmarcar
          </Botao>
        </div>
      )}
      {aArquivar && (
        <JanelaDeArquivamento
          ocupado={false}
          quantos={aArquivar.alvos.length}
          emCurso={aArquivar.emCurso.size}
          aoFechar={() => setAArquivar(null)}
          aoConfirmar={arquivarECancelar}
        />
      )}
    </>
  )
}
