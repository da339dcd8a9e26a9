/*
 * Renders the row of actions for one letter: print, sign, send to the client and cancel. Printing
 * is offered to whoever sees the row, while the other three need podeMexerNasCartas, and
 * cancelling also needs the letter to be 'emitida'. Asking to cancel swaps the whole row for a
 * reason field; confirming calls the server function and then records the change in the trail. The
 * same marca feeds the printed paper, the signing and the sending.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Ban, Printer } from 'lucide-react'
import { useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { abrirPapel } from '@/data/papel/abrir'
import { registrarNaTrilha } from '@/data/trilha/registrar'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import type { CartaDeApresentacao } from '../tipos'
import { BotaoAssinarCarta } from './assinar/BotaoAssinarCarta'
import { podeMexerNasCartas } from './direitos'
import { BotaoEnviarAoCliente } from './envio/BotaoEnviarAoCliente'
import { LIMITES_DA_CARTA, numeroDaCarta } from './motivosDaCarta'
import { papelDaCarta } from './papelDaCarta'
import { useMarcaDaCarta } from './useMarcaDaCarta'

const cancelarCarta = noServidor<typeof import('./servidor/cancelarCarta.funcao')>('cancelarCarta')

/**
 * A 'failed-precondition' refusal is shown through mensagemDeErro alone; other errors get the "Não
 * consegui cancelar" lead-in.
 */
const fraseDoCancelamento = (erro: unknown) =>
  classeDoErro(erro) === 'failed-precondition' ? mensagemDeErro(erro) : `Não consegui cancelar: ${motivoDoErro(erro)}.`

/** Quatro botões com texto não cabem na linha de uma tela comum. */
const SO_O_DESENHO = 'sm:max-2xl:sr-only'

interface Props {
  carta: CartaDeApresentacao
  empresas: readonly Empresa[]
}

export function AcoesDaCarta({ carta, empresas }: Props) {
  const { ator } = useAuth()
  const notify = useToast()
  const marca = useMarcaDaCarta(empresas)(carta)
  const { gravar, gravando } = useGravacao({ frase: fraseDoCancelamento })
  // null means the buttons are showing; any string, even '', means the reason field is open. That
  // is why the test further down compares with null instead of checking truthiness.
  const [motivo, setMotivo] = useState<string | null>(null)
  // Without an ator no right is granted, and just the print button remains.
  const pode = !!ator && podeMexerNasCartas(ator)
  const numero = numeroDaCarta(carta.numero)

  function imprimir() {
    const problema = abrirPapel(papelDaCarta(carta, { marca, vias: true }), 'a carta')
    // A truthy return is a sentence to show as an error; otherwise nothing is said.
    if (problema) notify(problema, 'error')
  }

  const cancelar = (motivoCancelamento: string) =>
    gravar(async () => {
      // The server call is awaited first, so a refusal leaves nothing in the trail and keeps the
      // field open with the typed reason.
      await cancelarCarta({ cartaId: carta.id, motivo: motivoCancelamento })
      // antes holds the situacao this component was rendered with.
      registrarNaTrilha({
        acao: 'alteracao',
        colecao: 'cartas_apresentacao',
        docId: carta.id,
        antes: { situacao: carta.situacao },
        depois: { situacao: 'cancelada', motivoCancelamento },
      })
      setMotivo(null)
      return `Carta nº ${numero} cancelada. O número continua no livro.`
    })

  if (motivo !== null)
    return (
      <div className="flex flex-wrap items-center gap-2">
        <CampoTexto
          autoFocus
          aria-label={`Motivo para cancelar a carta nº ${numero}`}
          placeholder="Por que cancelar? (fica no registro)"
          maxLength={LIMITES_DA_CARTA.motivoCancelamento}
          value={motivo}
          aoMudar={setMotivo}
          className="min-w-48 flex-1"
        />
        <Botao variante="perigo" disabled={!motivo.trim() || gravando} onClick={() => void cancelar(motivo.trim())}>
          {gravando ? 'Cancelando…' : 'Confirmar'}
        </Botao>
        <Botao variante="fantasma" disabled={gravando} onClick={() => setMotivo(null)}>
          Voltar
        </Botao>
      </div>
    )
  return (
    <div className="flex items-center gap-1.5 max-sm:flex-wrap">
      <Botao
        variante="escritorio"
        title="Abrir para imprimir (duas vias)"
        icone={<Printer aria-hidden size={14} />}
        onClick={imprimir}
      >
        <span className={SO_O_DESENHO}>Imprimir</span>
      </Botao>
      {pode && <BotaoAssinarCarta carta={carta} marca={marca} />}
      {pode && <BotaoEnviarAoCliente carta={carta} marca={marca} />}
      {pode && carta.situacao === 'emitida' && (
        <Botao
          variante="escritorio"
          title="Cancelar a carta"
          icone={<Ban aria-hidden size={14} />}
          onClick={() => setMotivo('')}
        >
          <span className={SO_O_DESENHO}>Cancelar</span>
        </Botao>
      )}
    </div>
  )
}
