/*
 * Gathers what a single confirmation of the batch needs and sends it in two steps. First the
 * server is asked to send a code for the marked envelopes; once that succeeds, the code field and
 * the signing button appear. The second step hands everything to aoConfirmar, where the parent
 * adds the batch id and starts the signing. Both steps run through the same `gravar`, so they
 * share one busy flag and one place for the error.
 */
import { useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { DigitarNome } from '../assinar/folhas'
import { CaixaDeMarcar } from '../assinar/pecas/CaixaDeMarcar'
import { corPadrao } from '../assinar/pecas/cor'
import { NADA_PREENCHIDO } from '../assinar/preenchimento'
import { FolhaDaAssinatura, SuaAssinatura } from '../assinar/SuaAssinatura'
import { LEITURA_DO_LOTE, TERMOS } from '../assinar/textos'
import type { AcoesDoLote, DocumentosDoLote, LinhaDoLote } from '../contratos'
import { mensagemDoServidorDeAssinaturas } from '../envelope/mensagemDoServidor'
import { AssinaturaPad } from '../pad/AssinaturaPad'
import { pedirAoLote } from './cliente'

type Assinatura = AcoesDoLote['comecar']['pede']['assinatura']
/**
 * loteId stays out because the parent chooses it, and may have to repeat the one of an unanswered
 * request.
 */
export type PedidoDoLote = Omit<AcoesDoLote['comecar']['pede'], 'loteId'>

interface PropsDaAssinatura {
  assinatura: Assinatura | null
  aoAssinar: (assinatura: Assinatura) => void
}

/**
 * Keeps which sheet is open; the signature itself lives in ConfirmarLote and arrives as a prop.
 */
function UmaAssinatura({ assinatura, aoAssinar }: PropsDaAssinatura) {
  const { ator } = useAuth()
  // A single value, so two sheets cannot be open together. From 'como' the person goes to
  // 'desenhar' or 'digitar', and null closes them all.
  const [folha, setFolha] = useState<'como' | 'desenhar' | 'digitar' | null>(null)
  // Spread into both the signature box and the choice sheet, so drawing or typing leads to the
  // same sheet from either place.
  const como = {
    cor: corPadrao,
    aoDesenhar: () => setFolha('desenhar'),
    aoDigitar: () => setFolha('digitar'),
  }
  // The one way a signature leaves the sheets. Closing through `fechar` skips it, so a signature
  // made earlier stays.
  function usar(feita: Assinatura) {
    aoAssinar(feita)
    setFolha(null)
  }
  const fechar = () => setFolha(null)
  return (
    <>
      <SuaAssinatura
        {...como}
        rubricarTodas={false}
        preenchimento={{ ...NADA_PREENCHIDO, assinatura }}
        aoTrocar={() => setFolha('como')}
      />
      {folha === 'como' && <FolhaDaAssinatura {...como} aoFechar={fechar} />}
      {folha === 'desenhar' && (
        <AssinaturaPad
          titulo="A sua assinatura"
          subtitulo="Ela vai em cada documento marcado."
          confirmarLabel="Usar"
          aoConfirmar={png => usar({ tipo: 'desenhada', png })}
          aoCancelar={fechar}
        />
      )}
      {folha === 'digitar' && (
        <DigitarNome
          sugestao={ator?.perfil?.nome ?? ''}
          cor={corPadrao}
          aoUsar={nome => usar({ tipo: 'digitada', nome })}
          aoFechar={fechar}
        />
      )}
    </>
  )
}

interface Props extends Pick<DocumentosDoLote, 'canal' | 'destino'> {
  marcadas: readonly LinhaDoLote[]
  /** Confere o código e começa a assinar. */
  aoConfirmar: (pedido: PedidoDoLote) => Promise<void>
}

/** Um código e uma assinatura para tudo o que está marcado. */
export function ConfirmarLote({ marcadas, canal, destino, aoConfirmar }: Props) {
  // This and the states below survive a change in the marks as long as one document remains
  // marked. With none, Escolha removes the component and they start again from nothing.
  const [assinatura, setAssinatura] = useState<Assinatura | null>(null)
  const [cpf, setCpf] = useState('')
  const [leu, setLeu] = useState(false)
  const [aceitou, setAceitou] = useState(false)
  // Holds digits alone, at most six: typing "12 34-567" leaves "123456". The signing button waits
  // for the sixth.
  const [codigo, setCodigo] = useState('')
  const [enviado, setEnviado] = useState(false)
  const [erro, setErro] = useState('')
  // The general sentence is passed to mensagemDoServidorDeAssinaturas along with the failure. The
  // text ends up in `erro`, inside this card.
  const { gravar, gravando } = useGravacao({
    frase: (falha, oQueSeFazia) => mensagemDoServidorDeAssinaturas(falha, mensagemDeErro(falha, oQueSeFazia)),
    mostrarErro: setErro,
  })
  // Worked out at each render, so both requests carry the marks of the moment, in the order of the
  // list.
  const envelopes = marcadas.map(({ envelopeId }) => envelopeId)
  // One marked document that asks for it is enough to show the field for the whole batch.
  const pedeCpf = marcadas.some(linha => linha.pedeCpf)
  // Gates both buttons. The CPF counts digits and ignores punctuation, so "000.000.000-00" has its
  // 11; nothing but the length is looked at here.
  const pronto = !!assinatura && leu && aceitou && marcadas.length > 0 && (!pedeCpf || soDigitos(cpf).length === 11)

  const pedirCodigo = () =>
    gravar(async () => {
      // Awaited first: if the sending fails, the lines below do not run and the code field does
      // not appear because of it.
      await pedirAoLote('pedirCodigo', { canal, envelopes })
      setEnviado(true)
      // What was typed belonged to the previous code.
      setCodigo('')
      return ''
    }, 'mandar o código')
  const assinar = () =>
    gravar(async () => {
      // The `!` on assinatura holds because the button is disabled without `pronto`. The CPF goes
      // as typed, punctuation included, or as null when no marked document asks for it, even if
      // the field was filled before. A failure leaves the fields as they are for another attempt.
      await aoConfirmar({
        canal,
        codigo,
        envelopes,
        assinatura: assinatura!,
        cpfDigitado: pedeCpf ? cpf : null,
        leu,
        aceitouOsTermos: aceitou,
      })
      return ''
    }, 'assinar os documentos')

  return (
    <div className="flex flex-col gap-3">
      <UmaAssinatura assinatura={assinatura} aoAssinar={setAssinatura} />
      <Cartao className="flex flex-col gap-3">
        {pedeCpf && (
          <CampoForm label="O seu CPF" className="max-w-64">
            <CampoTexto inputMode="numeric" autoComplete="off" value={cpf} aoMudar={setCpf} />
          </CampoForm>
        )}
        <CaixaDeMarcar marcada={leu} aoMudar={setLeu}>
          {LEITURA_DO_LOTE}
        </CaixaDeMarcar>
        <CaixaDeMarcar marcada={aceitou} aoMudar={setAceitou}>
          {TERMOS}
        </CaixaDeMarcar>
        {enviado && (
          <CampoForm label="Código de 6 números" hint={`Enviado para ${destino}. Vale por 10 minutos.`}>
            <CampoTexto
              autoFocus
              autoComplete="one-time-code"
              inputMode="numeric"
              value={codigo}
              aoMudar={texto => setCodigo(soDigitos(texto).slice(0, 6))}
              className="max-w-48 text-lg tracking-widest tabular-nums"
            />
          </CampoForm>
        )}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        <div className="flex flex-wrap gap-2">
          {enviado && (
            <Botao disabled={!pronto || codigo.length < 6 || gravando} onClick={assinar}>
              {`Assinar ${quantidadeComNome(marcadas.length, 'documento', 'documentos')}`}
            </Botao>
          )}
          <Botao variante={enviado ? 'fantasma' : 'primario'} disabled={!pronto || gravando} onClick={pedirCodigo}>
            {enviado ? 'Mandar outro código' : `Mandar o código para ${destino}`}
          </Botao>
        </div>
      </Cartao>
    </div>
  )
}
