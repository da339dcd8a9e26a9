import {
  type AdesaoAoContracheque,
  COLECAO_ADESOES_CONTRACHEQUE,
  TEXTO_DO_TERMO_DE_ADESAO,
} from '@/convencoes/contracheques/contracheque'
import { useDoc } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { fonteDoPortal } from '../moldura/fonteDoPortal'

export interface QuemSou {
  uid: string
  funcionarioId: string
}

export function useAdesao(uid: string): { carregando: boolean; aderiu: boolean } {
  const { data, loading } = useDoc<AdesaoAoContracheque>(COLECAO_ADESOES_CONTRACHEQUE, uid)
  return { carregando: loading, aderiu: !!data }
}

/** A mesma concordância do portal: cada conta a dá uma vez. */
export function CaixaDeAdesao({ uid, funcionarioId }: QuemSou) {
  const { carregando, aderiu } = useAdesao(uid)
  const { gravar, gravando } = useGravacao()
  if (carregando || aderiu) return null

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
