/*
 * Asks for the movement of one post's team over a period, lets the reader pick a person from the
 * answer, and prints that person's path. The form fields are local state, but the answer and the
 * chosen person live in movimentacao, owned by the page, because the map draws the same path. The
 * order is fixed: ver fills lido, choosing a name sets pessoa, and only then do the summary and
 * the report button appear.
 */
import { Printer, Route } from 'lucide-react'
import { useState } from 'react'
import { formatarDistancia, formatarMinutosDoRastro, resumoDoRastro } from '@/data/mapa/rastro'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { Dito } from '@/data/ui/avisos/Dito'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { CamposDoPeriodo } from '@/rondas/equipe/trajeto/CamposDoPeriodo'
import { imprimirTrajeto } from '@/rondas/equipe/trajeto/imprimirTrajeto'
import { erroNoPeriodo, periodoDeHoje } from '@/rondas/equipe/useTrajeto'
import type { EquipeDoPosto } from '../tipos'
import type { useMovimentacao } from './useMovimentacao'

interface Props {
  postos: readonly EquipeDoPosto[]
  pedido: { clienteId?: string }
  marca: MarcaDoPapel
  movimentacao: ReturnType<typeof useMovimentacao>
}

/** Por onde andou a equipe de um posto num período; o caminho de quem se escolhe vai para o mapa. */
export function Movimentacao({ postos, pedido, marca, movimentacao }: Props) {
  const notify = useToast()
  const { lido, pessoa, escolher, nasVias, buscar } = movimentacao
  const [posto, setPosto] = useState('')
  // periodoDeHoje is passed uncalled, so React runs it for the first render only and later renders
  // keep what was chosen.
  const [periodo, setPeriodo] = useState(periodoDeHoje)
  // The error's message reaches the person as it stands, so whatever buscar or imprimirTrajeto
  // throws has to be an Error with a readable sentence.
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  // With a single post there is nothing to choose, and it counts as chosen. It is worked out on
  // each render instead of being stored, so it follows postos: one post gives its id, two give an
  // empty value until someone picks.
  const postoId = posto || (postos.length === 1 ? postos[0]!.id : '')
  // Stays empty until a person is chosen, which hides the line with distance and duration.
  const resumo = pessoa && resumoDoRastro(pessoa.pontos)

  function ver() {
    // The post is checked before the period, so one problem is told at a time, and nothing is
    // asked of the server while either is wrong.
    const erro = postoId ? erroNoPeriodo(periodo) : 'Escolha o posto.'
    if (erro) return notify(erro, 'error')
    void gravar(async () => {
      // pedido says which client is being looked at; the post and period come from the form.
      await buscar({ ...pedido, postoId, periodo })
      return ''
    })
  }
  const imprimir = () =>
    gravar(async () => {
      // The button exists only when there is a pessoa; the check also assures the compiler that
      // lido is there for the lines below.
      if (!lido || !pessoa) return null
      // The post's name comes from the answer, not from the form. If someone reads post A and then
      // selects B without asking again, the report still says A, which is whose path it prints.
      const nome = `${pessoa.nome} · Posto ${lido.rastro.postoNome}`
      // The period follows the same rule: lido.periodo is the one the points belong to, whatever
      // the fields show now.
      await imprimirTrajeto(
        { ...lido.periodo, pontos: pessoa.pontos, rotaNasVias: nasVias, nome, marca },
        'Gerando o relatório…',
      )
      return ''
    })

  return (
    <section aria-label="Movimentação da equipe" data-sem-aviso className="cartao flex flex-col gap-3">
      <div>
        <h3 className="font-semibold text-slate-900">Movimentação da equipe</h3>
        <p className="text-sm text-slate-600">Por onde andou quem esteve de serviço no posto, durante o turno.</p>
      </div>
      <CampoForm label="Posto">
        <Selecao value={postoId} vazio="Escolha o posto" opcoes={postos} aoEscolher={setPosto} />
      </CampoForm>
      <CamposDoPeriodo periodo={periodo} aoMudar={setPeriodo} />
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" icone={<Route aria-hidden size={16} />} disabled={gravando} onClick={ver}>
          Ver a movimentação
        </Botao>
        {pessoa && (
          <Botao
            variante="secundario"
            icone={<Printer aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => void imprimir()}
          >
            Relatório
          </Botao>
        )}
      </div>
      {lido && !lido.rastro.pessoas.length && (
        <Dito className="text-sm text-slate-600">
          Nenhuma movimentação registrada nesse período para a equipe deste posto.
        </Dito>
      )}
      {lido && lido.rastro.pessoas.length > 0 && (
        // biome-ignore lint/a11y/useSemanticElements: um fieldset traria a moldura e a legenda do navegador.
        <div role="group" aria-label="De quem ver o caminho" className="flex flex-wrap gap-2">
          {lido.rastro.pessoas.map(({ chave, nome }) => (
            <Botao
              key={chave}
              variante={chave === pessoa?.chave ? 'primario' : 'secundario'}
              aria-pressed={chave === pessoa?.chave}
              onClick={() => escolher(chave)}
            >
              {nome}
            </Botao>
          ))}
        </div>
      )}
      {resumo && (
        <Dito className="text-sm text-slate-600">
          {formatarDistancia(resumo.distanciaM)} em {formatarMinutosDoRastro(resumo.duracaoMin)}
        </Dito>
      )}
    </section>
  )
}
