/*
 * Offers the two ways to sign, drawing or typing, both in a sheet over the document and in a card
 * below it. The card also previews the current signature, and once there is one it replaces the
 * two choices with a button to change it. Nothing is stored here; each button just calls the
 * parent.
 */
import { PenLine, Type } from 'lucide-react'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { PreviaDaAssinatura } from './folhas'
import { BotaoPrincipal, BotaoSecundario } from './pecas/botoes'
import { FolhaDeBaixo } from './pecas/FolhaDeBaixo'
import type { Preenchimento } from './preenchimento'

interface PropsDoComo {
  cor: string
  aoDesenhar: () => void
  aoDigitar: () => void
}

/**
 * Shared by the sheet and the card, so both offer the same choices.
 */
const ComoAssinar = ({ cor, aoDesenhar, aoDigitar }: PropsDoComo) => (
  <>
    <BotaoPrincipal cor={cor} onClick={aoDesenhar}>
      <PenLine aria-hidden size={20} />
      Desenhar com o dedo
    </BotaoPrincipal>
    <BotaoSecundario onClick={aoDigitar}>
      <Type aria-hidden size={20} />
      Digitar meu nome
    </BotaoSecundario>
  </>
)

/**
 * aoFechar is taken out first, so that only the props ComoAssinar knows are spread into it.
 */
export const FolhaDaAssinatura = ({ aoFechar, ...como }: PropsDoComo & { aoFechar: () => void }) => (
  <FolhaDeBaixo titulo="A sua assinatura" aoFechar={aoFechar}>
    <ComoAssinar {...como} />
  </FolhaDeBaixo>
)

interface Props extends PropsDoComo {
  /**
   * Used only when a signature exists; until then the two buttons stand in its place.
   */
  aoTrocar: () => void
  preenchimento: Preenchimento
  /**
   * Adds only the notice about the visto on all pages; it does not change the preview.
   */
  rubricarTodas: boolean
}

/** Como ela vai ficar, por baixo do documento; é aqui que se assina o que não tem lugar marcado. */
export const SuaAssinatura = ({ preenchimento: { assinatura }, rubricarTodas, aoTrocar, ...como }: Props) => (
  <Cartao className="flex flex-col gap-3">
    <h2 className="font-semibold">A sua assinatura</h2>
    <PreviaDaAssinatura assinatura={assinatura} />
    {rubricarTodas && <p className="text-slate-700">O seu visto vai também em todas as páginas.</p>}
    {assinatura ? <BotaoSecundario onClick={aoTrocar}>Trocar a assinatura</BotaoSecundario> : <ComoAssinar {...como} />}
  </Cartao>
)
