/*
 * Lets the signers of the completion term be edited, produces the paper and, once the areas have
 * been checked, offers to close the implantação. The signers live only in this component's state
 * and reach the paper through `montar`; nothing here saves them. Closing is a separate path, which
 * asks for confirmation and then calls the server through `gravar`. The paper can be produced
 * before the areas are checked, and then carries an "in progress" seal.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { BotoesDoPapel } from '@/frota/BotoesDoPapel'
import type { AplicacaoDaImplantacao, ResumoDaImplantacao } from '../../colecoes'
import { areasNoEstado } from '../../resumo'
import { areasDaImplantacao } from '../../tipos'
import { implantacaoAcao } from '../chamadas'
import { type AssinanteDoTermo, papelDoTermo, type RespostasDasAreas } from '../termo'

/**
 * Exported so that code outside the card can find it in the page, as `destacarElemento` does with
 * the id it receives.
 */
export const ID_DO_TERMO = 'implantacao-termo'

/**
 * The extra `id` tells rows apart even when two of them are blank or equal. It belongs to the
 * screen: `papelDoTermo` reads just the name and the role.
 */
type Assinante = AssinanteDoTermo & { id: string }
/**
 * The empty defaults let the same function create the two initial signers and the blank row that
 * the list adds.
 */
const novoAssinante = (nome = '', papel = ''): Assinante => ({ id: crypto.randomUUID(), nome, papel })

interface Props {
  resumo: ResumoDaImplantacao
  respostas: RespostasDasAreas
  aplicacoes: readonly AplicacaoDaImplantacao[]
  /** Quem, no cliente, responde pela implantação. */
  responsavel: string
  /** A empresa que opera a plataforma, no alto do papel. */
  operadora: string | undefined
  /** Quem está na ficha. */
  daPlataforma: string
}

export function TermoNaFicha({
  resumo,
  respostas,
  aplicacoes,
  responsavel,
  operadora = 'Tarvo Control',
  daPlataforma,
}: Props) {
  const { gravar, gravando } = useGravacao()
  // The initialiser runs on mount only. If `responsavel` or `daPlataforma` changes later, the rows
  // keep what has been typed instead of being filled in again.
  const [assinantes, setAssinantes] = useState(() => [
    novoAssinante(responsavel, `Pela ${resumo.orgNome}`),
    novoAssinante(daPlataforma, 'Pela Tarvo'),
  ])
  const { orgId, situacao } = resumo
  // True when the areas in 'azul' are as many as the areas that exist: with four of five the term
  // is still partial and the closing button stays hidden.
  const pronto = areasNoEstado(resumo, 'azul').length === areasDaImplantacao.length

  async function encerrar() {
    const sim = await pedirConfirmacao({
      titulo: 'Encerrar a implantação?',
      tom: 'atencao',
      mensagem:
        'Os links deixam de abrir e as decisões ficam como estão. As respostas e o termo continuam nesta ficha.',
      confirmar: 'Encerrar',
    })
    // Declining leaves before `gravar`, so no request is made.
    if (!sim) return
    // The callback returns the success sentence only after the server call has resolved; a
    // rejection skips it and goes to `gravar`.
    await gravar(async () => {
      await implantacaoAcao({ acao: 'encerrar', orgId })
      return 'Implantação encerrada.'
    }, 'encerrar a implantação')
  }

  // Passed as a function, so the paper takes the signers as they are when it is requested and the
  // date of that moment. A row with both fields blank or just spaces is left out, but one with
  // only a role stays and gives a signature place with no name.
  const montar = () =>
    papelDoTermo({
      resumo,
      setores: respostas,
      aplicacoes,
      assinantes: assinantes.filter(({ nome, papel }) => nome.trim() || papel.trim()),
      marca: { empresa: operadora },
      emitidoEm: new Date(),
    })

  return (
    <Cartao>
      <div id={ID_DO_TERMO}>
        <CabecalhoDoCartao
          apoio={
            pronto
              ? 'Tudo o que o cliente respondeu, para ele guardar e assinar.'
              : 'Até as cinco áreas serem conferidas, ele sai marcado "Em andamento".'
          }
          acoes={
            <>
              <BotoesDoPapel oQue="o termo de conclusão" montar={montar} arquivo={`termo-de-conclusao-${orgId}`} />
              {pronto && situacao !== 'encerrada' && (
                <Botao disabled={gravando} onClick={() => void encerrar()}>
                  Encerrar a implantação
                </Botao>
              )}
            </>
          }
        >
          Termo de conclusão
        </CabecalhoDoCartao>
        <div data-sem-aviso>
          <ListaRepetivel
            itens={assinantes}
            mudar={setAssinantes}
            novo={novoAssinante}
            rotuloDeAdicionar="Quem assina"
            vazio="O termo sai sem lugares de assinatura."
            titulo={({ nome }, posicao) => nome || `Assinatura ${posicao}`}
            campos={({ nome, papel }, mudar) => (
              <>
                <CampoForm label="Nome">
                  <CampoTexto value={nome} aoMudar={nome => mudar({ nome })} maxLength={120} />
                </CampoForm>
                <CampoForm label="Em que papel">
                  <CampoTexto value={papel} aoMudar={papel => mudar({ papel })} maxLength={120} />
                </CampoForm>
              </>
            )}
          />
        </div>
      </div>
    </Cartao>
  )
}
