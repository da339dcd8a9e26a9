/*
 * Tells whether an account has accepted receiving documents electronically, and offers the button
 * to accept. The hook reads one record under the account's id; the box uses it to decide whether
 * to appear, and the answer forms use it to unlock their buttons.
 */
import {
  type AdesaoAoContracheque,
  COLECAO_ADESOES_CONTRACHEQUE,
  TEXTO_DO_TERMO_DE_ADESAO,
} from '@/comunicacao/publicados/adesao'
import { useDoc } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { fonteDoPortal } from '../moldura/fonteDoPortal'

export interface QuemSou {
  uid: string
  funcionarioId: string
}

export function useAdesao(uid: string) {
  const { data, carregando, erro } = useDoc<AdesaoAoContracheque>(COLECAO_ADESOES_CONTRACHEQUE, uid)
  // The record's existence is the agreement; none of its fields is consulted.
  const aderiu = !!data
  // `faltaAderir` is not the mere opposite of `aderiu`: during loading or after an error both are
  // false, so nobody is told to agree on the strength of an unfinished read.
  return { carregando, aderiu, erro, faltaAderir: !aderiu && !carregando && !erro }
}

/** A mesma concordância do portal: cada conta a dá uma vez. */
export function CaixaDeAdesao({ uid, funcionarioId }: QuemSou) {
  const { carregando, aderiu, erro } = useAdesao(uid)
  const { gravar, gravando } = useGravacao()
  // Loading and agreed both draw nothing, so the box does not flash up for someone who has already
  // accepted. After the error case below, what remains is an agreement known to be missing.
  if (carregando || aderiu) return null
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'conferir o recebimento eletrônico')} />

  const concordar = () =>
    gravar(async () => {
      await fonteDoPortal({ uid, funcionarioId }).aderir()
      return 'Pronto: seus documentos passam a chegar por aqui.'
    }, 'registrar a sua concordância')
  return (
    <Cartao>
      <CartaoTitulo>Antes do primeiro documento</CartaoTitulo>
      <p className="mb-3 max-w-prose text-sm text-slate-700">{TEXTO_DO_TERMO_DE_ADESAO}</p>
      <Botao disabled={gravando || !uid || !funcionarioId} aria-busy={gravando} onClick={() => void concordar()}>
        Concordo
      </Botao>
    </Cartao>
  )
}
