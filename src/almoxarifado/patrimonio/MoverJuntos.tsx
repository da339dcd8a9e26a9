/*
 * Moves several chosen goods to one destination inside a drawer. The goods become editable lines
 * once, on opening; MovimentoEmLote edits them through setLinhas and reports each recording
 * through aoGravar. Those results add up in feito, which brings up the footer with the count and,
 * when there is a termo, the button to print it.
 */
import { useState } from 'react'
import { Dito } from '@/data/ui/avisos/Dito'
import { useToast } from '@/data/ui/avisos/toasts'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { motivoSemPermissaoPatrimonio } from '@/sessao/permissoes/decidir'
import { MovimentoEmLote } from '../bens/MovimentoEmLote'
import { juntarAoFeito, linhaDoLote, type ResultadoDoLote } from '../bens/moverEmLote'
import type { ResultadoDoPasso } from '../comprovar/decisaoDoRosto'
import { imprimirTermoDoLote } from '../comprovar/termo'
import { useMarcaDaEmpresa } from '../dados/useMarcaDaEmpresa'
import { quantosPorExtenso } from '../saldos/quantidades'
import type { Ativo } from '../tipos'
import { regrasDoPatrimonio } from './regrasDoPatrimonio'
import type { Acervo } from './useAcervo'

interface Props {
  escolhidos: readonly Ativo[]
  acervo: Acervo
  /**
   * Takes the id of the good, not the good itself as the list's aoAbrir does.
   */
  aoAbrirBem: (ativoId: string) => void
  aoFechar: () => void
}

/** Os bens marcados na lista, levados a um lugar só. */
export function MoverJuntos({ escolhidos, acervo, aoAbrirBem, aoFechar }: Props) {
  const { ator, role, permissoes } = useAuth()
  const avisar = useToast()
  const marcaDe = useMarcaDaEmpresa()
  // The initialiser runs on mount alone: a later change in escolhidos does not rebuild the lines
  // or discard what was typed. Another selection needs a new mount.
  const [linhas, setLinhas] = useState(() => escolhidos.map(linhaDoLote))
  // Stays null until something is recorded, and the footer stays hidden with it. Later recordings
  // are joined to the earlier result, so the count covers the whole session of the drawer.
  const [feito, setFeito] = useState<ResultadoDoLote<ResultadoDoPasso> | null>(null)
  const { ativos, pessoas, postosAbertos, config, fichas } = acervo
  const termo = feito?.termo

  async function imprimirTermo() {
    if (!termo) return
    const problema = await imprimirTermoDoLote(termo, {
      pessoas: fichas,
      entreguePor: ator?.nome,
      termoTexto: config?.termoTexto,
      marcaDe,
    })
    // A returned sentence is a problem to show; an empty result is silent success.
    if (problema) avisar(problema, 'error')
  }

  return (
    <Gaveta
      aberto
      titulo="Mover juntos"
      aoFechar={aoFechar}
      rodape={
        feito && (
          <>
            <Dito className="mr-auto text-sm text-slate-700">
              {quantosPorExtenso(feito.quantos, 'bem registrado', 'bens registrados')}.
            </Dito>
            {termo && <Botao onClick={imprimirTermo}>Imprimir o termo</Botao>}
            <Botao variante="secundario" onClick={aoFechar}>
              Fechar
            </Botao>
          </>
        )
      }
    >
      {linhas.length > 0 && (
        <MovimentoEmLote
          ativos={ativos}
          linhas={linhas}
          setLinhas={setLinhas}
          pessoas={pessoas}
          postos={postosAbertos}
          regras={regrasDoPatrimonio(config)}
          impedimento={motivoSemPermissaoPatrimonio(role, permissoes ?? undefined)}
          aoAbrir={aoAbrirBem}
          aoGravar={novo => setFeito(antes => juntarAoFeito(antes, novo))}
        />
      )}
    </Gaveta>
  )
}
