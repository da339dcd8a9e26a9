/*
 * Preview of a batch's effect together with the form that sends it, used both to publish a draft
 * and to ask for a published batch to be undone. The batch's situation picks the mode, and with it
 * the server function, the texts and the demands on the justification. The preview comes from the
 * server, and sending stays disabled until it has arrived without impediments. Someone who is not
 * the responsible accountant sees the preview but not the form.
 */
import { type ReactNode, useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useArea } from '../../entrar/area'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../../pecas/acoes'
import { MINIMO_DO_MOTIVO } from '../../valores/lote'
import type { LoteDoContador } from '../../valores/tipos'
import { CaixaDaPrevia } from '../CaixaDaPrevia'
import { desfazerLote, previaDoImpacto, publicarLote } from '../chamadas'
import { CampoDaJustificativa } from '../JanelaDoItem'
import type { Nomes } from '../textosDoItem'

const ENVIADO = 'Enviado: falta o administrador do cliente aprovar.'

/**
 * Covers two situations and renders nothing in the others: waiting for approval, and a draft sent
 * back with a reason. A draft without motivoDaRecusa gives no notice.
 */
export const AvisoDoLote = ({ lote: { situacao, motivoDaRecusa } }: { lote: LoteDoContador }) => (
  <>
    {situacao === 'aguardando_aprovacao' && (
      <Aviso papel="status">Esperando o administrador do cliente aprovar — ainda não vale.</Aviso>
    )}
    {situacao === 'rascunho' && motivoDaRecusa && (
      <Aviso gravidade="impede">O administrador devolveu: “{motivoDaRecusa}”</Aviso>
    )}
  </>
)

interface Props {
  /** Num rascunho, publica; num lote publicado, pede para desfazer. */
  lote: LoteDoContador
  nomes: Nomes
  /**
   * Shown above the preview; Desfazer uses it to list what comes back.
   */
  children?: ReactNode
}

export function PreviaEEnvio({ lote, nomes, children }: Props) {
  const { orgId, responsavel, sinalDeReler, reler } = useArea()
  const notify = useToast()
  // A draft starts with the justification already saved in it. A published batch starts blank,
  // because its stored text explains the publication and the undo request needs a reason of its
  // own.
  const [justificativa, setJustificativa] = useState(lote.situacao === 'publicado' ? '' : (lote.justificativa ?? ''))
  const { indo, erro, rodar } = useAcaoDaCentral()
  const pedido = { orgId, loteId: lote.id }
  // Refeita a cada mudança do lote: ninguém publica olhando para a prévia de antes.
  const { atual } = useLeitura(`${lote.id} ${lote.atualizadoEm} ${sinalDeReler}`, () => previaDoImpacto(pedido))
  const previa = atual?.valor
  const desfaz = lote.situacao === 'publicado'
  // While the preview is loading or has failed, previa is undefined and the comparison with 0 is
  // false, so the button stays disabled. Undoing also demands the minimum length after trimming: a
  // reason made only of spaces counts as 0 letters. Publishing has no minimum.
  const pronto = previa?.impedimentos.length === 0 && (!desfaz || justificativa.trim().length >= MINIMO_DO_MOTIVO)

  // Has no catch of its own because it runs inside rodar; if the call rejects, the notification is
  // skipped.
  async function enviar() {
    const resposta = await (desfaz ? desfazerLote : publicarLote)({ ...pedido, justificativa })
    // The two functions do not share one response shape, hence the check with 'in'. Only an
    // explicit 'publicado' is announced as published; any other answer is reported as waiting for
    // the administrator.
    notify('situacao' in resposta && resposta.situacao === 'publicado' ? 'Publicado.' : ENVIADO)
  }

  return (
    <Cartao className="flex flex-col gap-3 text-sm text-slate-700">
      {children}
      {!atual && <Esqueleto linhas={2} />}
      {atual?.erro && <ErroComTentar mensagem={mensagemDeErro(atual.erro, 'ver o que muda')} aoTentar={reler} />}
      {previa && <CaixaDaPrevia previa={previa} rotulo={nomes.chave} />}
      {previa?.esperaOAdministrador && <p>Este cliente pede a aprovação do administrador: só vale depois dela.</p>}
      {responsavel ? (
        <>
          <CampoDaJustificativa
            rotulo={
              desfaz ? `Por que desfazer (pelo menos ${MINIMO_DO_MOTIVO} letras)` : 'Motivo da publicação (opcional)'
            }
            valor={justificativa}
            mudar={setJustificativa}
          />
          <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
          <BotaoDaCentral
            className="self-start"
            variant={desfaz ? 'danger' : 'primary'}
            ocupado={!!indo}
            disabled={!pronto}
            onClick={() => rodar('enviar', enviar, desfaz ? 'pedir para desfazer' : 'publicar')}
          >
            {desfaz ? 'Pedir para desfazer' : previa?.esperaOAdministrador ? 'Enviar ao administrador' : 'Publicar'}
          </BotaoDaCentral>
        </>
      ) : (
        <p>Só o contador responsável publica e desfaz.</p>
      )}
    </Cartao>
  )
}
