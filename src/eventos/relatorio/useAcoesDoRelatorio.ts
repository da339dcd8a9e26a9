import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { recusarSe } from '@nuvem/comum/erros'
import { useState } from 'react'
import { entregarTexto } from '@/data/aparelho/entregarTexto'
import { useDoc } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { temServidor } from '@/data/offline/useTemServidor'
import { papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useEmissoraDosEventos } from '../noite/useEmissoraDosEventos'
import { useEventosConfig } from '../noite/useEventosConfig'
import type { Evento } from '../tipos'
import { preencheRelatorio } from './direitos'
import { mensagemDoLinkDoRelatorio, porqueNaoEntrega } from './entrega'
import { montarModeloDoRelatorio } from './modeloDoRelatorio'
import { abrirRelatorioDaNoite } from './papelDoRelatorio'
import type { RelatorioNaTela } from './useRelatorioDaNoite'

const relatorioDaNoite = noServidor<typeof import('./servidor/relatorioDaNoite.funcao')>('relatorioDaNoite')
const enviarRelatorioNoite = noServidor<typeof import('./servidor/enviarRelatorioNoite.funcao')>(
  'enviarRelatorioNoite',
  { refaz: 'chave' },
)

type Pedido = Parameters<typeof relatorioDaNoite>[0]['pedido']
export type AcaoDoRelatorio = 'imprimir' | 'fechar' | 'reabrir' | 'concluir' | 'link' | 'email'

/** O que se faz com o relatório inteiro, uma coisa de cada vez. */
export function useAcoesDoRelatorio(
  evento: Evento,
  { f, fotos, ocorrencias, presencas, chegaramDepois, conferencia, esperarGravar }: RelatorioNaTela,
) {
  const { ator } = useAuth()
  const notify = useToast()
  const { textosRelatorio: textos } = useEventosConfig()
  const identidade = useIdentidadeVisual()
  const { emissora: deHoje, carregando: lendoAEmissora } = useEmissoraDosEventos()
  const emissora = f.emissora ?? deHoje
  const { data: casa } = useDoc('eventos_locais', evento.localId)
  const [ocupado, setOcupado] = useState<AcaoDoRelatorio | null>(null)
  const { gravar } = useGravacao()
  const eventoId = evento.id
  const orgId = ator?.orgId ?? ''
  const nomeEmpresa = emissora?.nome || identidade.nomeExibicao

  async function agir(acao: AcaoDoRelatorio, oQueSeFazia: string, fazer: () => Promise<string | null>) {
    setOcupado(acao)
    await gravar(fazer, oQueSeFazia)
    setOcupado(null)
  }
  async function pedir(pedido: Pedido) {
    await esperarGravar()
    return relatorioDaNoite({ eventoId, pedido })
  }

  const leitura = { carregando: !f.emissora && lendoAEmissora, erro: null }
  const abrirPapel = useDepoisDeLer(leitura, (janela: Window | null) => {
    const { nome, localNome, data, horaInicio } = evento
    const modelo = montarModeloDoRelatorio({
      evento: { nome, localNome, localEndereco: casa?.endereco ?? null, data, horaInicio },
      presencas,
      chegaramDepois,
      fechamento: f,
      ocorrencias,
      fotos,
      nomeEmpresa,
      textos,
    })
    const problema = abrirRelatorioDaNoite({
      modelo,
      layout: identidade,
      empresa: { nome: nomeEmpresa, cnpj: emissora?.cnpj, endereco: emissora?.endereco },
      textos,
      janela,
    })
    recusarSe(problema)
  })

  async function imprimir() {
    // Antes de qualquer espera: depois dela o navegador bloquearia a janela.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    try {
      await abrirPapel(janela)
    } catch (erro) {
      janela?.close()
      return notify(mensagemDeErro(erro, 'abrir o relatório'), 'error')
    }
    const preenche = !!ator && preencheRelatorio(ator)
    if (f.status === 'rascunho' && !conferencia.bloqueiam.length && preenche && temServidor())
      void agir('imprimir', 'marcar o relatório como gerado', async () => {
        await pedir({ acao: 'gerar' })
        return ''
      })
  }

  const fechar = () =>
    agir('fechar', 'fechar o relatório', async () => {
      const [bloqueio] = conferencia.bloqueiam
      if (bloqueio) throw new Error(bloqueio)
      const segue =
        !!evento.encerradoEm ||
        (await pedirConfirmacao({
          titulo: 'Fechar antes de encerrar a noite?',
          tom: 'atencao',
          mensagem:
            'Este evento ainda não foi encerrado no sistema: quem entrar ou sair depois não estará no relatório.',
          confirmar: 'Fechar assim mesmo',
          cancelar: 'Voltar',
        }))
      if (!segue) return null
      await pedir({ acao: 'fechar' })
      return 'Relatório fechado e travado (versão 1). Agora é só entregar: link ou e-mail.'
    })

  const reabrir = () =>
    agir('reabrir', 'reabrir o relatório', async () => {
      const motivo = await pedirTexto({
        titulo: 'Reabrir para correção',
        tom: 'atencao',
        mensagem: 'A casa continua vendo a versão que recebeu até você concluir a correção.',
        rotulo: 'Por que corrigir?',
        ajuda: 'Uma frase que explique: sai no histórico do documento, com o seu nome.',
        maximo: 500,
        confirmar: 'Reabrir',
      })
      if (motivo === null) return null
      const { versao } = await pedir({ acao: 'reabrir', motivo })
      return `Relatório reaberto para correção. A versão ${versao} ficou guardada como foi enviada.`
    })

  const concluir = () =>
    agir('concluir', 'concluir a correção', async () => {
      const { versao, mudancas } = await pedir({ acao: 'concluir' })
      return `Correção concluída — versão ${versao}, ${mudancas} mudança(s) registrada(s). Mande o link ou o e-mail de novo para a casa.`
    })

  function conferirEntrega(via: 'link' | 'email') {
    const porque = conferencia.bloqueiam[0] || porqueNaoEntrega(f, via)
    if (porque) throw new Error(porque)
  }

  const mandarLink = () =>
    agir('link', 'montar o link', async () => {
      conferirEntrega('link')
      const { localNome, data } = evento
      const texto = pedir({ acao: 'link' }).then(({ token = '' }) =>
        mensagemDoLinkDoRelatorio({ localNome, data, nomeEmpresa, orgId, eventoId, token }),
      )
      const como = await entregarTexto(texto, `Relatório — ${localNome}`)
      if (!como) return null
      await pedir({ acao: 'entregue' })
      return como === 'copiado' ? 'Link copiado! Cole no WhatsApp do dono da casa.' : ''
    })

  const mandarEmail = () =>
    agir('email', 'enviar o e-mail', async () => {
      conferirEntrega('email')
      await esperarGravar()
      const { ok, para, motivo } = await enviarRelatorioNoite({ eventoId, chave: novoId() })
      if (!ok) throw new Error(motivo || 'Não consegui enviar o e-mail.')
      return `Relatório enviado por e-mail para ${para}.`
    })

  return { ocupado, imprimir, fechar, reabrir, concluir, mandarLink, mandarEmail }
}
