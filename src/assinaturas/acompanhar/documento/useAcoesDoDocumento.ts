/*
 * Gathers the actions that can be taken on one document and the state the screen shows about them.
 * Each action wraps its server call in agir, which notes the running key in ocupado, hands the
 * work to gravar and clears the key afterwards. The work resolves to the phrase passed back to
 * gravar, and a failure is thrown instead. The two actions that create a link also go through
 * mostrarLink, which fills linkNovo.
 */
import { useState } from 'react'
import { copiarQuandoChegar } from '@/data/aparelho/copiar'
import { baixar } from '@/data/pdf/entrega'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useNavegar } from '@/shell/inicio/navegar'
import { clienteDeAssinaturas } from '../../cliente'
import { CHAVE_DO_RASCUNHO_COPIADO, type RascunhoDuplicado } from '../../envelope/copia'
import type { Signatario } from '../../tipos'
import { erroDaAcao } from '../erroDaAcao'
import type { QuemEntra } from '../janelas/JanelaDeTroca'

export interface LinkNovo {
  signatarioId: string
  link: string
  copiado: boolean
}

/**
 * Rethrows a storage failure with an explanation the person can act on. Because it throws,
 * duplicarDocumento stops before navigating to a form that would find no copy.
 */
function guardarACopia(rascunho: RascunhoDuplicado): void {
  try {
    sessionStorage.setItem(CHAVE_DO_RASCUNHO_COPIADO, JSON.stringify(rascunho))
  } catch (erro) {
    throw new Error(
      `O navegador não deixou guardar a cópia para abrir no envio (${mensagemDeErro(erro, 'guardar a cópia')}). Saia da janela anônima ou libere o armazenamento do site e tente de novo.`,
    )
  }
}

/** O que se faz a um documento, uma coisa de cada vez. */
export function useAcoesDoDocumento(id: string) {
  const navegar = useNavegar()
  /** A chave da ação que corre. */
  const [ocupado, setOcupado] = useState('')
  const [erro, setErro] = useState('')
  const [linkNovo, setLinkNovo] = useState<LinkNovo | null>(null)
  const { gravar } = useGravacao({ frase: erroDaAcao, mostrarErro: setErro })

  async function agir(chave: string, oQueSeFaz: string, fazer: () => Promise<string>): Promise<boolean> {
    // While an action holds the key, another one returns false without calling the server.
    if (ocupado) return false
    setOcupado(chave)
    const feito = await gravar(fazer, oQueSeFaz)
    setOcupado('')
    return feito
  }

  // Takes the link as a promise so the copy can be set up before the server answers, since
  // browsers may refuse a clipboard write made long after the click. If the request fails,
  // linkNovo keeps its previous value.
  async function mostrarLink(signatarioId: string, link: Promise<string>): Promise<void> {
    const copiado = await copiarQuandoChegar(link)
    setLinkNovo({ signatarioId, link: await link, copiado })
  }

  return {
    ocupado,
    erro,
    linkNovo,
    esquecerErro: () => setErro(''),
    agir,

    // The key carries the person's id, as in "trocar:abc", so a list can tell which row is busy;
    // trocar below uses the bare key.
    gerarLinkNovo: ({ id: signatarioId }: Signatario) =>
      agir(`trocar:${signatarioId}`, 'gerar o link novo', async () => {
        const resposta = clienteDeAssinaturas.agir(id, 'linkNovo', { signatarioId })
        await mostrarLink(
          signatarioId,
          resposta.then(({ link }) => link),
        )
        return 'Link novo gerado. O anterior parou de funcionar.'
      }),

    trocar: ({ id: signatarioId }: Signatario, pessoa: QuemEntra) =>
      agir('trocar', 'trocar a pessoa', async () => {
        const resposta = clienteDeAssinaturas.agir(id, 'trocarSignatario', { signatarioId, pessoa })
        await mostrarLink(
          signatarioId,
          resposta.then(({ link }) => link),
        )
        // Awaiting the same promise again sends no second request. The swap has happened even when
        // erroNoEnvio is set; only the phrase changes.
        return (await resposta).erroNoEnvio
          ? `${pessoa.nome} entrou, mas o link não saiu: mande você.`
          : `${pessoa.nome} entrou.`
      }),

    duplicarDocumento: () =>
      agir('duplicar', 'duplicar o documento', async () => {
        guardarACopia(await clienteDeAssinaturas.agir(id, 'duplicar', {}))
        void navegar('/app/assinaturas?novo=1')
        return ''
      }),

    desarquivar: () =>
      agir('desarquivar', 'restaurar do arquivo', async () => {
        await clienteDeAssinaturas.agir(id, 'desarquivar', {})
        return 'O documento voltou à lista.'
      }),

    restaurarDaLixeira: () =>
      agir('restaurar', 'restaurar da lixeira', async () => {
        const { mensagem } = await clienteDeAssinaturas.agir(id, 'restaurarDaLixeira', {})
        return mensagem
      }),

    selarDeNovo: () =>
      agir('selar', 'gerar o PDF final', async () => {
        await clienteDeAssinaturas.agir(id, 'selarDeNovo', {})
        return 'O PDF final está sendo gerado.'
      }),

    lembrar: () =>
      agir('lembrar', 'lembrar quem falta', async () => {
        const { lembrados } = await clienteDeAssinaturas.agir(id, 'lembrar', { seDevido: true })
        if (!lembrados) return 'Quem falta já foi lembrado há pouco.'
        // With 0 the line above has already returned; 1 gives "1 pessoa lembrada." and 3 gives "3
        // pessoas lembradas."
        return lembrados === 1 ? '1 pessoa lembrada.' : `${lembrados} pessoas lembradas.`
      }),

    baixarDossie: () =>
      agir('dossie', 'baixar o dossiê', async () => {
        const { url, nome } = await clienteDeAssinaturas.agir(id, 'dossie', {})
        const resposta = await fetch(url)
        // fetch resolves even on an HTTP error status, so without this check an error body would
        // be saved as the dossiê.
        if (!resposta.ok) throw new Error('O dossiê não veio inteiro. Tente de novo.')
        baixar(await resposta.blob(), nome)
        return 'Dossiê baixado.'
      }),
  }
}

export type AcoesNaTela = ReturnType<typeof useAcoesDoDocumento>
