/*
 * Lays out the home screen from the enabled blocks when there is no saved arrangement.
 * GradeDeBlocos filters the blocks by config and role and answers an empty result with a hint;
 * otherwise Grade draws them and passes the quiet ones to the strip at the bottom. Each block is
 * drawn by DesenhoDaPeca with the block id as piece id.
 */
import { useMemo, useRef } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import type { PapelBase } from '@/sessao/tipos'
import { CartaoOperacaoCompleta } from '../cartoes/operacao/CartaoOperacaoCompleta'
import { blocosVisiveis } from '../quadro/arranjo/blocos'
import { larguraDoFormato } from '../quadro/formatos'
import { CELULA, GradeDeCartoes } from '../quadro/grade/GradeDeCartoes'
import { FaixaDosQuietos } from '../quadro/moldura/FaixaDosQuietos'
import { useBlocosQuietos } from '../quadro/moldura/useBlocosQuietos'
import type { BlocoDoPainel, ConfigDoPainel } from '../quadro/tipos'
import { DesenhoDaPeca } from './CelulaDoCartao'

interface Props {
  config: ConfigDoPainel | null
  papel: PapelBase | null
}

/** A tela inicial de quem ainda não arrumou a sua: os cartões ligados, em duas colunas. */
export function GradeDeBlocos({ config, papel }: Props) {
  const blocos = useMemo(() => blocosVisiveis({ config, papel, modo: 'tela' }), [config, papel])
  if (!blocos.length)
    return (
      <p className="cartao text-sm text-slate-600">
        Nenhum bloco escolhido para esta tela. Administração → Painel Inicial.
      </p>
    )
  return <Grade blocos={blocos} />
}

/**
 * Kept apart from GradeDeBlocos so that its hooks run only when there are blocks to draw.
 */
function Grade({ blocos }: { blocos: readonly BlocoDoPainel[] }) {
  const raiz = useRef<HTMLDivElement>(null)
  const quietos = useBlocosQuietos(
    blocos.map(({ id }) => id),
    raiz,
  )
  // The grid has twelve columns. From the lg breakpoint a block takes six, so two fit side by
  // side, unless its format is 'inteira'; below it each takes all twelve. CartaoOperacaoCompleta
  // comes first at full width and is not one of the blocos.
  return (
    <div ref={raiz} className="flex flex-col gap-4">
      <div data-grade-do-painel>
        <GradeDeCartoes>
          <div className={`${CELULA} col-span-12`}>
            <CartaoOperacaoCompleta />
          </div>
          {blocos.map(({ id, formato }) => (
            <div
              key={id}
              data-bloco={id}
              className={juntarClasses(
                CELULA,
                'col-span-12',
                larguraDoFormato(formato) !== 'inteira' && 'lg:col-span-6',
              )}
            >
              <DesenhoDaPeca pecaId={id} />
            </div>
          ))}
        </GradeDeCartoes>
      </div>
      <FaixaDosQuietos blocos={blocos} quietos={quietos} tv={false} />
    </div>
  )
}
