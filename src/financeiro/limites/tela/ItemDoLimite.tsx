/*
 * Draws one limit in the list, with its state, its terms and, when it was evaluated, its progress
 * and description. The presence of linha decides nearly everything: without it the limit counts as
 * off, and the power button turns it back on. Editing is passed up to the parent, while turning on
 * or off is saved right here.
 */
import { Pencil, Power } from 'lucide-react'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { BarraDoTeto } from '@/data/ui/graficos/barras'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { SITUACOES_DO_LIMITE } from '../../orcamento/tela/situacoes'
import { nomeDoAlvo } from '../alvos'
import { descreverLimite } from '../descreverLimite'
import { podeGravarLimite, textoDoTeto } from '../registroDoLimite'
import { type DadosDosLimites, ESCOPOS, type LimiteDeGasto, type LinhaDoLimite } from '../tipos'
import { gravarLimite } from '../useLimites'

interface Props {
  limite: LimiteDeGasto
  /** O limite desligado não se avalia. */
  linha?: LinhaDoLimite
  dados: DadosDosLimites
  editar: (limite: LimiteDeGasto) => void
}

export function ItemDoLimite({ limite, linha, dados, editar }: Props) {
  const { ator } = useAuth()
  const notify = useToast()
  // The current name of the target wins over the one stored in the limit, which serves when the
  // target is not found in dados.
  const nome = nomeDoAlvo(dados, limite) || limite.alvoNome
  const situacao = linha && SITUACOES_DO_LIMITE[linha.situacao]
  const categoria = dados.categorias?.find(({ id }) => id === limite.categoriaId)
  // Parts that do not apply stay empty here and are filtered out when joined, so a limit with no
  // category or note leaves no loose separators.
  const apoio = [ESCOPOS[limite.escopo], categoria && `só ${categoria.nome}`, textoDoTeto(limite), limite.observacao]

  // Only the id and the new state are sent, so the server keeps the other fields as stored. A
  // limit that has linha is on, hence the request to turn it off. A failure ends as a notice on
  // screen, and the item changes only when new data arrives.
  const alternar = () =>
    gravarLimite({ id: limite.id, ativo: !linha }).then(
      () => notify(linha ? 'Limite desligado.' : 'Limite religado.', 'success'),
      erro => notify(`Não consegui mudar: ${motivoDoErro(erro)}`, 'error'),
    )

  // The seal shows the overall situation, while the bar takes its colour from the month's own, so
  // the two may differ. A null pct draws no bar, but zero still does.
  return (
    <li className="flex flex-col gap-1.5 py-3">
      <div className="flex items-start justify-between gap-2">
        <div className="min-w-0">
          <p className="text-sm font-medium">
            {nome} <Selo tom={situacao?.tom}>{situacao?.rotulo ?? 'Desligado'}</Selo>{' '}
            {limite.modo === 'aprovar' && (
              <Selo tom="info" semPonto title="Só o Admin muda um limite que pede aprovação.">
                pede aprovação
              </Selo>
            )}
          </p>
          <p className="text-xs break-words text-slate-600">{apoio.filter(Boolean).join(' · ')}</p>
        </div>
        {ator && podeGravarLimite(ator, limite) && (
          <div className="flex shrink-0">
            <BotaoIcone title={`Editar o limite de ${nome}`} onClick={() => editar(limite)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
            <BotaoIcone title={`${linha ? 'Desligar' : 'Religar'} o limite de ${nome}`} onClick={alternar}>
              <Power aria-hidden size={16} />
            </BotaoIcone>
          </div>
        )}
      </div>
      {linha?.pct != null && <BarraDoTeto pct={linha.pct} cor={SITUACOES_DO_LIMITE[linha.situacaoDoMes].cor} />}
      {linha && <p className="text-sm text-slate-700 tabular-nums">{descreverLimite(linha)}</p>}
    </li>
  )
}
