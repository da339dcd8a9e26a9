/*
 * Draws one line of the cart of a stock document and turns each edit into a whole new line for the
 * parent. It keeps no state of its own: the line comes in as linha, and a step button, a typed
 * quantity, a size or a date goes out through aoMudar as a full replacement. The kind of document
 * decides the extra fields: a sign for an adjustment, a condition for a return, cost, lot and
 * expiry for an entry. The available amount is shown as information and blocks nothing here, while
 * teto, when given, limits the quantity.
 */
import { Minus, Plus, Trash2 } from 'lucide-react'
import type { Dia } from '@/data/calendario/dias'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { juntarClasses } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { CampoQuantidade } from '../itens/CampoQuantidade'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { SeletorDeTamanho } from '../itens/SeletorDeTamanho'
import { quantidadeComUnidade } from '../itens/textosDoItem'
import { quantidadeDigitada } from '../saldos/quantidades'
import { CONDICOES_DA_DEVOLUCAO } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { comPasso, emTexto, type LinhaDoCarrinho } from './carrinho'

/**
 * The keys are strings because they are object keys, while the line keeps sinal as the number 1 or
 * -1. The Segmentos below converts in both directions, and a line without a sign shows as '1', so
 * an untouched adjustment reads as a surplus.
 */
const SINAIS = { '1': 'Achei a mais', '-1': 'Achei a menos' }

interface Props {
  tipo: TipoDeMovimentoDoAlmoxarifado
  linha: LinhaDoCarrinho
  /**
   * Undefined when the line's item can't be found in the catalogue. The line is still drawn, with
   * a substitute name and quantities without a unit, so it can be seen and removed.
   */
  item: ItemDoAlmoxarifado | undefined
  tamanhos: readonly string[]
  /** O da pessoa que recebe. */
  sugerido: string | null
  hoje: Dia
  /** No almoxarifado de onde sai; nulo para o que entra. */
  disponivel: ((tamanho: string | null) => number) | null
  /** O que o carrinho inteiro pede deste item e tamanho. */
  pedido: number
  veValores: boolean
  erro?: string | false | null
  /**
   * Highest quantity the line may reach. It goes to both step buttons and to the typed field, so
   * the three must receive the same value; when undefined, the "de ..." text is not shown either.
   */
  teto?: number
  aoMudar: (linha: LinhaDoCarrinho) => void
  /**
   * Without it the remove button is not drawn, which is how a caller keeps a line from being taken
   * out.
   */
  aoTirar?: () => void
}

function Disponivel({ linha, item, disponivel, pedido }: Pick<Props, 'linha' | 'item' | 'disponivel' | 'pedido'>) {
  // Sem o tamanho, cada um diz o seu na escolha dele.
  if (!disponivel || (item?.grade?.length && !linha.tamanho)) return null
  const ha = disponivel(linha.tamanho)
  // Compares with what the whole cart asks for, not with this line alone: two lines of 3 against a
  // balance of 5 give pedido 6, and the warning appears. A balance already below zero, say -2, is
  // written as 0 by the Math.max below, but still counts as -2 in this comparison.
  const falta = pedido > ha
  return (
    <p className={juntarClasses('text-xs', falta ? 'font-medium text-amber-800' : 'text-slate-600')}>
      {falta
        ? `Só há ${quantidadeComUnidade(Math.max(ha, 0), item?.unidade)} disponível: o saldo pode ficar negativo.`
        : `Disponível: ${quantidadeComUnidade(ha, item?.unidade)}`}
    </p>
  )
}

export function LinhaNoCarrinho({
  tipo,
  linha,
  item,
  tamanhos,
  sugerido,
  hoje,
  disponivel,
  pedido,
  veValores,
  erro,
  teto,
  aoMudar,
  aoTirar,
}: Props) {
  const nome = item?.nome ?? seNaoVeio('almox_itens', 'Item removido do cadastro')
  // Copies the current line and overwrites the given fields, so chave and itemId survive each
  // edit. It starts from the linha of this render: two changes that belong together must go in one
  // call, or the second would undo the first.
  const mudar = (campos: Partial<LinhaDoCarrinho>) => aoMudar({ ...linha, ...campos })
  // Tells a line that has a return date from one that never asked for it. The test is against
  // undefined, so a date emptied to null keeps the field on screen and can be filled again.
  const daPessoa = linha.devolverAte !== undefined
  return (
    <li
      data-erro-no-campo={erro ? '' : undefined}
      className={juntarClasses(
        'flex flex-col gap-3 rounded-lg border bg-white p-3',
        erro ? 'border-red-400' : 'border-slate-200',
      )}
    >
      <div className="flex items-start gap-3">
        <MiniaturaDoItem item={item} />
        <div className="min-w-0 flex-1">
          <p className="text-sm font-medium break-words text-slate-900">{nome}</p>
          <Disponivel linha={linha} item={item} disponivel={disponivel} pedido={pedido} />
        </div>
        {aoTirar && (
          <BotaoIcone title={`Tirar ${nome}`} onClick={aoTirar}>
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        )}
      </div>
      {tamanhos.length > 0 && (
        <SeletorDeTamanho
          tamanhos={tamanhos}
          valor={linha.tamanho}
          sugerido={sugerido}
          disponivel={disponivel ?? undefined}
          aoMudar={tamanho => mudar({ tamanho })}
        />
      )}
      <div className="flex flex-wrap items-center gap-2">
        <BotaoIcone title={`Menos um de ${nome}`} onClick={() => aoMudar(comPasso(linha, -1, teto))}>
          <Minus aria-hidden size={16} />
        </BotaoIcone>
        <CampoQuantidade
          rotulo={`Quantidade de ${nome}`}
          valor={quantidadeDigitada(linha.quantidade)}
          max={teto}
          aoMudar={quantidade => mudar({ quantidade: quantidade === null ? '' : emTexto(quantidade) })}
        />
        <BotaoIcone title={`Mais um de ${nome}`} onClick={() => aoMudar(comPasso(linha, 1, teto))}>
          <Plus aria-hidden size={16} />
        </BotaoIcone>
        {teto !== undefined && (
          <span className="text-xs text-slate-600">de {quantidadeComUnidade(teto, item?.unidade)}</span>
        )}
        {tipo === 'ajuste' && (
          <Segmentos
            rotulo={`Diferença de ${nome}`}
            valor={linha.sinal === -1 ? '-1' : '1'}
            opcoes={SINAIS}
            aoMudar={sinal => mudar({ sinal: sinal === '1' ? 1 : -1 })}
          />
        )}
      </div>
      {(tipo === 'entrada' || tipo === 'devolucao' || daPessoa) && (
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          {daPessoa && (
            <CampoForm label="Devolver até">
              <CampoData value={linha.devolverAte} min={hoje} aoMudar={devolverAte => mudar({ devolverAte })} />
            </CampoForm>
          )}
          {tipo === 'devolucao' && (
            <CampoForm label="Como voltou">
              <Selecao value={linha.estado} opcoes={CONDICOES_DA_DEVOLUCAO} aoEscolher={estado => mudar({ estado })} />
            </CampoForm>
          )}
          {tipo === 'entrada' && (
            <>
              {veValores && (
                <CampoForm label="Custo de cada um">
                  <CampoDinheiro
                    valueCents={linha.custoCentavos}
                    aoMudar={custo => mudar({ custoCentavos: custo || null })}
                  />
                </CampoForm>
              )}
              <CampoForm label="Lote">
                <CampoTexto maxLength={60} value={linha.lote ?? ''} aoMudar={lote => mudar({ lote })} />
              </CampoForm>
              <CampoForm label="Validade do lote">
                <CampoData value={linha.validadeLote} aoMudar={validadeLote => mudar({ validadeLote })} />
              </CampoForm>
            </>
          )}
        </GradeDoFormulario>
      )}
      {erro && (
        <p role="alert" className="text-xs text-red-700">
          {erro}
        </p>
      )}
    </li>
  )
}
