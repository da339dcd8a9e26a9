/*
 * Holds back its children until the person has agreed to receive papers electronically. It loads
 * the stored agreement, shows a placeholder or a retry while there is none to go by, and otherwise
 * shows the term with a button that records consent.
 */
import { type ReactNode, useState } from 'react'
import { TEXTO_DO_TERMO_DE_ADESAO } from '@/comunicacao/publicados/adesao'
import { EsqueletoDoPortal } from '../moldura/blocos/estados'
import { AvisoDoPortal, BotaoDoPortal, CartaoDoPortal } from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'
import { falhaDoPortal } from '../moldura/falhaDoPortal'
import { useCarregar } from './useCarregar'

/** Antes da primeira resposta, a pessoa concorda uma vez em receber os papéis por aqui. */
export function PortaoDaAdesao({ children }: { children: ReactNode }) {
  const { fonte, online } = usePortal()
  const { dado, pronto, erro, recarregar } = useCarregar(fonte.aderiu, 'adesao')
  const [aderiu, setAderiu] = useState(false)
  const [gravando, setGravando] = useState(false)
  const [falha, setFalha] = useState('')

  // Comes first, so an agreement given just now opens the way even if a reload is pending or has
  // failed.
  if (dado || aderiu) return children
  if (!pronto) return <EsqueletoDoPortal linhas={1} />
  if (erro)
    return (
      <AvisoDoPortal
        tom="atencao"
        acoes={
          <BotaoDoPortal tipo="link" aoClicar={recarregar}>
            Tentar de novo
          </BotaoDoPortal>
        }
      >
        Não deu para conferir o recebimento eletrônico.{' '}
      </AvisoDoPortal>
    )

  async function concordar() {
    setFalha('')
    setGravando(true)
    try {
      await fonte.aderir()
      // This local mark lets the children appear at once, without reading the agreement again.
      setAderiu(true)
    } catch (problema) {
      setFalha(falhaDoPortal(problema, 'gravar'))
      // A failed call does not prove that nothing was stored: if the agreement did get through,
      // this new read finds it and opens the way.
      recarregar()
    }
    setGravando(false)
  }
  return (
    <CartaoDoPortal className="flex flex-col gap-3 p-4">
      <h2 className="text-lg font-semibold text-slate-900">Antes da primeira resposta</h2>
      <p>{TEXTO_DO_TERMO_DE_ADESAO}</p>
      <p className="text-slate-600">Prefere papel? Sem problema e sem custo. Passe no RH.</p>
      {falha && (
        <p role="alert" className="text-red-700">
          {falha}
        </p>
      )}
      <BotaoDoPortal ocupado={gravando} desligado={!online} aoClicar={concordar}>
        Concordo
      </BotaoDoPortal>
    </CartaoDoPortal>
  )
}
