/*
 * Collects bens one reading at a time into a list and hands that list to MovimentoEmLote, which
 * moves them together. Each reading passes through ler, which finds the bem, rejects repeats,
 * gives the signal and appends a line. When lines are saved, their outcome is merged into feito,
 * which feeds the success notice and the button that prints the termo. The next reading clears
 * that notice, so what is on screen belongs to the current round.
 */
import { useState } from 'react'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { semPermissaoDeEstoque } from '@/sessao/permissoes/decidir'
import { acharBemPeloCodigo } from '../../bens/codigos'
import { MovimentoEmLote } from '../../bens/MovimentoEmLote'
import {
  juntarAoFeito,
  type LinhaDoLote,
  linhaDoLote,
  type ResultadoDoLote,
  type TermoDoLote,
} from '../../bens/moverEmLote'
import type { ResultadoDoPasso } from '../../comprovar/decisaoDoRosto'
import { sinalizarLeitura } from '../../dados/sinalDaLeitura'
import type { DestinosDoAlmoxarifado } from '../../movimentar/useDestinosDoAlmoxarifado'
import type { RegrasDoPatrimonio } from '../../patrimonio/regrasDoPatrimonio'
import type { Ativo } from '../../tipos'
import { LeitorNaTela } from './LeitorNaTela'

interface Props {
  ativos: readonly Ativo[]
  destinos: DestinosDoAlmoxarifado
  regras: RegrasDoPatrimonio
  /**
   * Resolves to a sentence when there is something to report, and to null otherwise.
   */
  imprimirTermo: (termo: TermoDoLote<ResultadoDoPasso>) => Promise<string | null>
}

// Cada bem espera pela resposta do anterior: sem rede, só o primeiro ficaria guardado.
const SEM_SINAL = 'Sem sinal, grave um bem de cada vez em "Um código": ele espera neste aparelho.'

/** Lê um bem atrás do outro e leva todos ao mesmo lugar. */
export function VariosBens({ ativos, destinos, regras, imprimirTermo }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  const temServidor = useTemServidor()
  const semSinal = temServidor ? null : SEM_SINAL
  // Permission is judged before signal: without patrimonioMover the permission sentence wins even
  // when offline. Null means nothing stands in the way.
  const impedimento = ator && atorPode(ator, 'patrimonioMover') ? semSinal : semPermissaoDeEstoque('patrimonioMover')
  // Holds at most one line for a bem already listed, a rule kept by ler; MovimentoEmLote also
  // receives the setter and can change the list.
  const [linhas, setLinhas] = useState<LinhaDoLote[]>([])
  const [recado, setRecado] = useState('')
  // Successive saves add up through juntarAoFeito, so the count shown can cover more than one call
  // of aoGravar.
  const [feito, setFeito] = useState<ResultadoDoLote<ResultadoDoPasso> | null>(null)

  // Serves the reader and also aoAbrir, which passes the patrimonio of the chosen bem, or an empty
  // text when the id is not found.
  function ler(texto: string) {
    const achado = acharBemPeloCodigo(texto, ativos)
    const { bem } = achado
    const jaEsta = !!bem && linhas.some(({ ativoId }) => ativoId === bem.id)
    // A repeat gives the failure signal although the bem exists. Reading PAT-0001 twice adds one
    // line, and the second time shows "PAT-0001 já está na lista."
    sinalizarLeitura(!!bem && !jaEsta)
    setFeito(null)
    // Must come before the lines below, which need a bem. The list already gathered is left as it
    // was.
    if (!bem) return setRecado(achado.motivo)
    setRecado(jaEsta ? `${bem.patrimonio} já está na lista.` : '')
    // Appends to the latest list instead of the one seen by this render, so a line changed in the
    // meantime is not overwritten.
    if (!jaEsta) setLinhas(todas => [...todas, linhaDoLote(bem)])
  }

  return (
    <>
      <Cartao className="flex flex-col gap-3">
        <LeitorNaTela aoLer={ler} />
        {recado && (
          <Aviso gravidade="atencao" papel="alert">
            {recado}
          </Aviso>
        )}
        {feito && (
          <Aviso
            gravidade="certo"
            papel="status"
            acoes={
              feito.termo && (
                <Botao
                  variante="escritorio"
                  onClick={async () => {
                    // The button is drawn only when feito.termo exists, which is why the assertion
                    // holds here.
                    const frase = await imprimirTermo(feito.termo!)
                    if (frase) notificar(frase, 'error')
                  }}
                >
                  Imprimir o termo
                </Botao>
              )
            }
          >
            {feito.quantos === 1 ? '1 bem gravado.' : `${feito.quantos} bens gravados.`}
          </Aviso>
        )}
      </Cartao>
      {linhas.length > 0 && (
        <Cartao>
          <MovimentoEmLote
            ativos={ativos}
            linhas={linhas}
            setLinhas={setLinhas}
            regras={regras}
            pessoas={destinos.pessoas.filter(({ desligado }) => !desligado)}
            postos={destinos.postos.filter(({ ativo }) => ativo)}
            impedimento={impedimento}
            aoAbrir={id => ler(ativos.find(ativo => ativo.id === id)?.patrimonio ?? '')}
            aoGravar={novo => setFeito(antes => juntarAoFeito(antes, novo))}
          />
        </Cartao>
      )}
    </>
  )
}
