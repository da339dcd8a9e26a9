import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { OrdemServico } from '../ordemDeServico'

export function Conferencia({ ordem: { id, checklist }, mexe }: { ordem: OrdemServico; mexe: boolean }) {
  const notify = useToast()
  // Quem marca um item atrás do outro não espera pela resposta de cada um.
  const [aCaminho, setACaminho] = useState<Readonly<Record<string, boolean>>>({})
  if (!checklist.length) return null

  async function marcar(itemId: string, feito: boolean) {
    setACaminho(antes => ({ ...antes, [itemId]: feito }))
    try {
      const marcada = checklist.map(item => (item.id === itemId ? { ...item, feito } : item))
      await gravarEdicao('ordens_servico', id, { checklist }, { checklist: marcada })
    } catch (erro) {
      notify(mensagemDeErro(erro, 'marcar o item'), 'error')
    } finally {
      setACaminho(({ [itemId]: _, ...outros }) => outros)
    }
  }

  const feitos = checklist.filter(item => aCaminho[item.id] ?? item.feito).length
  return (
    <Cartao>
      <CartaoTitulo>
        Conferência ({feitos} de {checklist.length})
      </CartaoTitulo>
      {checklist.map(item => (
        <LinhaDeMarcar
          key={item.id}
          checked={aCaminho[item.id] ?? item.feito}
          disabled={!mexe}
          aoMudar={feito => void marcar(item.id, feito)}
          detalhe={item.obrigatorio ? undefined : 'Opcional'}
        >
          {item.texto}
        </LinhaDeMarcar>
      ))}
    </Cartao>
  )
}
