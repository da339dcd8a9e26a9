/*
 * Draws the dashboard as arranged by the administrator. PainelMontado selects the pieces this role
 * may see, and GradeDoPainel groups them into sections, sizes them by the measured width and draws
 * each one through CelulaDoCartao. One month selector drives the cards that accept a period and
 * have none fixed. The list of quiet cards decides which section headings appear and also feeds
 * the strip at the bottom.
 */
import { useMemo, useRef, useState } from 'react'
import { emLista, juntarClasses } from '@/data/texto/basico'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CartaoOperacaoCompleta } from '../cartoes/operacao/CartaoOperacaoCompleta'
import { pecasDoArranjo, secoesDoArranjo } from '../quadro/arranjo/arranjo'
import { aparelhoPelaLargura } from '../quadro/arranjo/larguras'
import { CELULA, GradeDeCartoes } from '../quadro/grade/GradeDeCartoes'
import { FaixaDosQuietos } from '../quadro/moldura/FaixaDosQuietos'
import { useBlocosQuietos } from '../quadro/moldura/useBlocosQuietos'
import { type PeriodoDoPainel, periodosDoPainel, rotulosDosPeriodos } from '../quadro/periodos'
import type { ConfigDoPainel, MontagemDoPainel } from '../quadro/tipos'
import { CelulaDoCartao, estiloDaCelula } from './CelulaDoCartao'
import { useLeituraDeColecao, usePapelNoPainel } from './useLeituraDeColecao'

const PERIODOS = periodosDoPainel.map(valor => ({ id: valor, nome: rotulosDosPeriodos[valor] }))

interface PropsDosMeses {
  valor: PeriodoDoPainel
  titulos: readonly string[]
  aoEscolher: (periodo: PeriodoDoPainel) => void
}

const MesDosIndicadores = ({ valor, titulos, aoEscolher }: PropsDosMeses) => (
  <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm text-slate-600">
    <span className="font-medium text-slate-900">Mês dos indicadores</span>
    <Segmentos rotulo="Mês dos indicadores" valor={valor} opcoes={PERIODOS} aoMudar={aoEscolher} />
    <span className="min-w-0 basis-full sm:basis-0 sm:grow">
      Vale para {emLista(titulos)}. Os outros cartões mostram o agora.
    </span>
  </div>
)

type Pecas = ReturnType<typeof pecasDoArranjo>

/** A tela inicial como o Admin a arrumou, com os cartões do papel de quem entrou. */
export function PainelMontado({ arranjo, config }: { arranjo: MontagemDoPainel; config: ConfigDoPainel | null }) {
  const papel = usePapelNoPainel()
  const leColecao = useLeituraDeColecao()
  // All four inputs are compared by identity, so a new leColecao function or config object
  // recomputes the pieces.
  const pecas = useMemo(
    () => pecasDoArranjo({ arranjo, config, papel, leColecao }),
    [arranjo, config, papel, leColecao],
  )
  if (!pecas.length)
    return (
      <p className="cartao text-sm text-slate-600">
        Nenhum cartão deste painel é do seu papel. Quem ajusta é o administrador, em Administração → Painel Inicial.
      </p>
    )
  return <GradeDoPainel pecas={pecas} />
}

function GradeDoPainel({ pecas }: { pecas: Pecas }) {
  // Lives only in this component: the choice is not saved, and a new mount starts at 'atual'
  // again.
  const [periodo, setPeriodo] = useState<PeriodoDoPainel>('atual')
  const [caixa, largura] = useLarguraDoConteiner()
  const raiz = useRef<HTMLDivElement>(null)
  const quietos = useBlocosQuietos(
    pecas.map(({ peca }) => peca.id),
    raiz,
  )
  // Until the container has been measured there is no width, and the computer layout is assumed.
  const aparelho = largura ? aparelhoPelaLargura(largura) : 'computador'
  // Matches the rule in CelulaDoCartao, where a piece's own period wins. A piece with a fixed
  // period ignores the selector, so it is left out of the titles the selector claims to affect.
  const comMes = pecas.filter(({ peca, bloco }) => bloco.aceitaPeriodo && !peca.periodo)
  const grupos = secoesDoArranjo(pecas.map(({ peca }) => peca))
  // A section counts as having news when at least one of its pieces is not quiet. With pieces a
  // and b, quietos [a] keeps it in; quietos [a, b] takes it out.
  const comNovidade = grupos.filter(grupo => !grupo.pecas.every(({ id }) => quietos.includes(id)))
  return (
    <div ref={raiz} className="flex flex-col gap-4">
      {comMes.length > 0 && (
        <MesDosIndicadores
          valor={periodo}
          titulos={comMes.map(({ peca, bloco }) => peca.titulo ?? bloco.titulo)}
          aoEscolher={setPeriodo}
        />
      )}
      <div data-grade-do-painel data-aparelho={aparelho} className="flex flex-col">
        {/* Sem altura: medida por uma caixa que cresce com os cartões, cada um que chega seria uma mudança de largura. */}
        <div ref={caixa} />
        <div className="mb-4 flex flex-col empty:hidden">
          <CartaoOperacaoCompleta />
        </div>
        {grupos.map(grupo => {
          const { secao, pecas: doGrupo } = grupo
          // Compares by reference, which works because comNovidade is filtered from this same
          // grupos array.
          const fala = comNovidade.includes(grupo)
          // The key is the id of the first piece, since a section may have no name; it relies on
          // no group being empty. A fully quiet section is still rendered, without heading or top
          // margin, so its cards stay mounted. The margin is also skipped for the first section
          // with news, even when quiet ones come before it, so no gap opens at the top.
          return (
            <section
              key={doGrupo[0]!.id}
              aria-label={secao}
              className={juntarClasses(fala && grupo !== comNovidade[0] && 'mt-8')}
            >
              {secao && fala && <h3 className="mb-2 text-sm font-semibold text-slate-900">{secao}</h3>}
              <GradeDeCartoes>
                {doGrupo.map(peca => (
                  <div key={peca.id} data-bloco={peca.id} style={estiloDaCelula(peca, aparelho)} className={CELULA}>
                    <CelulaDoCartao peca={peca} periodoDaTela={periodo} />
                  </div>
                ))}
              </GradeDeCartoes>
            </section>
          )
        })}
      </div>
      <FaixaDosQuietos blocos={pecas.map(({ bloco }) => bloco)} quietos={quietos} tv={false} />
    </div>
  )
}
