import { recusarSe } from '@nuvem/comum/erros'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useAuth } from '@/sessao/contexto'
import type { ItemDaCaixa } from '../../conversas/conversaNaCaixa'
import { janelaDoCliente } from '../../conversas/janelas'
import { usePorMandar } from '../../conversas/tela/porMandar'
import { enviarPeloWhatsApp } from '../chamadas'

export interface ModeloEscolhido {
  nome: string
  idioma: string
  params: string[]
}

/** O que se escreve numa conversa, e por onde sai. O texto que não saiu continua na caixa. */
export function useEnvioNaConversa(conversa: ItemDaCaixa, conectado: boolean) {
  const { orgId } = useAuth()
  const { gravar, gravando } = useGravacao()
  const { texto, setTexto, nota, setNota, mandou } = usePorMandar(conversa.chave)
  const telefone = conversa.telefoneDoDoc || conversa.conversaId

  async function mandar() {
    const aberta = nota || janelaDoCliente(conversa.janelaClienteEm, Date.now()).aberta
    recusarSe(!nota && !conectado && 'WhatsApp ainda não conectado — o Admin precisa concluir a conexão com a Meta.')
    recusarSe(!aberta && 'Janela de 24h fechada — use "Enviar modelo" ou aguarde o contato responder.')
    await enviarPeloWhatsApp({ orgId, telefone, texto: texto.trim(), tipo: nota ? 'nota' : 'texto' })
    mandou(texto)
    return ''
  }

  async function enviar() {
    if (texto.trim()) await gravar(mandar, 'enviar')
  }

  /** Lança o porquê da recusa: a janela do modelo fica aberta com o que se preencheu. */
  const enviarModelo = ({ nome, idioma, params }: ModeloEscolhido) =>
    enviarPeloWhatsApp({
      orgId,
      telefone,
      texto: '',
      tipo: 'template',
      templateNome: nome,
      templateIdioma: idioma,
      templateParams: params,
    })

  return { texto, setTexto, nota, setNota, enviando: gravando, enviar, enviarModelo }
}
