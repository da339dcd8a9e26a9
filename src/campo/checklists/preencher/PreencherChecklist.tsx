/*
 * Draws the form for filling in a checklist and, once it is sent, the result screen that replaces
 * it. The answers, the draft and the sending live in usePreenchimento; what stays here is the
 * signature drawing, whether the signature pad is open, and who the person says they are. Pending
 * items, a missing signature and an unidentified person are gathered into one set of errors keyed
 * by field, which the send button checks before calling enviar. When the model asks for a QR, the
 * questions stay hidden until the place is proved or a reason is given.
 */
import { ArrowLeft, PenLine, Send } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { QuemEVoce } from '@/data/ui/pessoas/QuemEVoce'
import { useQuemEVoce } from '@/escalas/noPosto/useQuemEVoce'
import { AnelDaNota } from '../AnelDaNota'
import { faixaDaNota, notaDoPreenchimento, pendenciasDoPreenchimento, SECAO_PADRAO } from '../checklistMotor'
import { ConfirmarLocal } from './ConfirmarLocal'
import { ItemParaPreencher } from './ItemParaPreencher'
import type { PropsDoPreenchimento } from './tipos'
import { usePreenchimento } from './usePreenchimento'

/** Um checklist preenchido no local, pelo telefone, com ou sem sinal. Toma o lugar da tela de quem o abre. */
export function PreencherChecklist(props: PropsDoPreenchimento) {
  const { local, aoSair } = props
  const preenchimento = usePreenchimento(props)
  const { modelo, rascunho, mudar, enviar, enviando, enviado, respondidos } = preenchimento
  // Held in memory and not in the draft, so after a reload the person has to sign again.
  const [desenho, setDesenho] = useState<string | null>(null)
  const [assinando, setAssinando] = useState(false)
  // Fora do rascunho: quem continua o que outro começou neste telefone diz o seu.
  const quemE = useQuemEVoce()
  // The field key ties an error to its place on screen: a pending item with id luz becomes
  // item:luz, the same key read when that item is drawn. A pendency without itemId belongs to the
  // signature. The prefix keeps an item whose id happens to be assinatura or quemE from taking the
  // error of those fields.
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    porCampo([
      ...pendenciasDoPreenchimento(modelo, rascunho.respostas, { assinado: !!desenho }).map(({ itemId, texto }) => ({
        campo: itemId ? `item:${itemId}` : 'assinatura',
        texto,
      })),
      { campo: 'quemE', texto: quemE.erro },
    ]),
  )
  // After sending, the nota comes from the execution that counts, which may be an earlier one
  // found already recorded. Until then it is recalculated on each render from the current answers.
  const nota = enviado ?? notaDoPreenchimento(modelo, rascunho.respostas)
  // The posto name wins over the client name. With neither, the empty string is filtered out of
  // the header, which then shows just the count, such as "0 de 1 respondidos".
  const nomeDoLocal = local.postoNome || local.clienteNome || ''
  // One of three is enough: the model asks for no QR, a QR was read, or a reason was written. An
  // empty reason does not open the questions.
  const provouOLocal = !modelo.exigirQr || !!rascunho.qrLido || !!rascunho.qrMotivo

  // This return must stay below the hooks above, since React needs the same hooks to run in the
  // same order on every render.
  if (enviado)
    return (
      <div className="mx-auto flex w-full max-w-xl flex-col items-center gap-3 p-6 text-center">
        <AnelDaNota {...nota} meta={modelo.meta} tamanho={112} />
        <h2 className="text-lg font-semibold text-slate-900">Checklist concluído</h2>
        <p className="text-slate-600">
          {modelo.nome} — {faixaDaNota(nota, modelo.meta).nome}
        </p>
        <Botao className="min-h-12 w-full max-w-xs" onClick={aoSair}>
          Voltar
        </Botao>
      </div>
    )

  // Leaving is disabled during a send, as is the send button. On the send button, a truthy
  // cobrarErros() stops the expression there, so enviar runs just when there is nothing to
  // correct. Items without a section are drawn under SECAO_PADRAO, and section titles appear when
  // there is more than one.
  return (
    <div className="mx-auto flex w-full max-w-2xl flex-col gap-4 p-4">
      <header className="flex items-center gap-3">
        <BotaoIcone title="Sair — as respostas ficam guardadas neste aparelho" disabled={enviando} onClick={aoSair}>
          <ArrowLeft aria-hidden size={20} />
        </BotaoIcone>
        <div className="min-w-0 flex-1">
          <h2 className="text-lg leading-tight font-semibold text-slate-900">{modelo.nome}</h2>
          <p className="text-sm text-slate-600">
            {[nomeDoLocal, `${respondidos} de ${modelo.itens.length} respondidos`].filter(Boolean).join(' · ')}
          </p>
        </div>
        <AnelDaNota {...nota} meta={modelo.meta} tamanho={56} />
      </header>
      {modelo.exigirQr && <ConfirmarLocal modeloId={modelo.id} rascunho={rascunho} mudar={mudar} />}
      {provouOLocal && (
        <>
          {modelo.secoes.map(secao => (
            <section key={secao} className="flex flex-col gap-3">
              {modelo.secoes.length > 1 && <h3 className="font-semibold text-slate-900">{secao}</h3>}
              {modelo.itens
                .filter(item => (item.secao || SECAO_PADRAO) === secao)
                .map(item => (
                  <ItemParaPreencher
                    key={item.id}
                    item={item}
                    local={nomeDoLocal}
                    erro={erros[`item:${item.id}`]}
                    preenchimento={preenchimento}
                  />
                ))}
            </section>
          ))}
          <CampoForm label="Observações">
            <CaixaDeTexto
              maxLength={2_000}
              value={rascunho.observacoes ?? ''}
              aoMudar={observacoes => mudar({ observacoes })}
            />
          </CampoForm>
          {quemE.campo && <QuemEVoce {...quemE.campo} erro={erros.quemE} />}
          {modelo.exigirAssinatura && (
            <GrupoForm label="Sua assinatura" required error={erros.assinatura}>
              {desenho && <img src={desenho} alt="A sua assinatura" className="mb-2 h-20 rounded-md border bg-white" />}
              <Botao
                variante="secundario"
                className="min-h-12 w-full"
                icone={<PenLine aria-hidden size={16} />}
                onClick={() => setAssinando(true)}
              >
                {desenho ? 'Assinar de novo' : 'Assinar'}
              </Botao>
            </GrupoForm>
          )}
          <Botao
            className="min-h-12"
            icone={<Send aria-hidden size={18} />}
            disabled={enviando}
            onClick={() => cobrarErros() || enviar(desenho, quemE.quem)}
          >
            {enviando ? 'Enviando…' : 'Enviar o checklist'}
          </Botao>
        </>
      )}
      {assinando && (
        <AssinaturaPad
          titulo="Assine o checklist"
          subtitulo={modelo.nome}
          confirmarLabel="Assinar"
          aoCancelar={() => setAssinando(false)}
          aoConfirmar={imagem => {
            // Signing again replaces the previous drawing; cancelling the pad leaves it as it was.
            setDesenho(imagem)
            setAssinando(false)
          }}
        />
      )}
    </div>
  )
}
