/*
 * Turns a scanned or typed code into a bem, an item or a "not found" notice, and offers two other
 * modes for batches and for auditing a posto. In the single mode ler resolves the text with
 * lerCodigo, gives the found or not-found signal and stores the answer in lido. The matching card
 * is then drawn from lido and the loaded collections, and fechar empties lido so that the reader
 * shows again. Bens, destinations, rules and printing are prepared here once, because both the
 * single and the batch mode use them.
 */
import { useState } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import type { TermoDoLote } from '../../bens/moverEmLote'
import type { ResultadoDoPasso } from '../../comprovar/decisaoDoRosto'
import { imprimirTermoDoLote } from '../../comprovar/termo'
import { sinalizarLeitura } from '../../dados/sinalDaLeitura'
import { useCadastroDoAlmox } from '../../dados/useCadastroDoAlmox'
import { useMarcaDaEmpresa } from '../../dados/useMarcaDaEmpresa'
import { FilaDoAlmoxarifado } from '../../movimentar/FilaDoAlmoxarifado'
import { useDestinosDoAlmoxarifado } from '../../movimentar/useDestinosDoAlmoxarifado'
import { regrasDoPatrimonio } from '../../patrimonio/regrasDoPatrimonio'
import type { ConfigDoPatrimonio } from '../../tipos'
import { PainelAuditoria } from '../PainelAuditoria'
import { BemLido } from './BemLido'
import { ItemLido } from './ItemLido'
import { LeitorNaTela } from './LeitorNaTela'
import { type CodigoNaRua, lerCodigo } from './lerCodigo'
import { VariosBens } from './VariosBens'

/**
 * The keys are the values that modo is compared with in the markup; the texts are only labels.
 * Renaming a key means changing those comparisons too.
 */
const MODOS = { um: 'Um código', varios: 'Vários bens', posto: 'Um posto' }

/** Aponta-se a câmera para uma etiqueta e age-se sobre o que ela nomeia, com ou sem sinal. */
export function LerCodigoPage() {
  const { ator } = useAuth()
  const [modo, setModo] = useVistaDaTela('modo', MODOS)
  // Keeps only what the code named, not the record itself. It lives in the page, so changing the
  // mode and coming back finds the same result still open.
  const [lido, setLido] = useState<CodigoNaRua | null>(null)
  const cadastro = useCadastroDoAlmox()
  const bens = useCollection('ativos')
  // The document may be absent or only partly filled, hence Partial here and the optional access
  // to config.data below.
  const config = useDoc<{ id: string } & Partial<ConfigDoPatrimonio>>('config', 'patrimonio')
  const destinos = useDestinosDoAlmoxarifado()
  const marcaDe = useMarcaDaEmpresa()
  const regras = regrasDoPatrimonio(config.data)
  // Only bens and cadastro hold back the screen, since a code is looked up in those two. The
  // configuration and the destinations are not part of this wait.
  const { carregando, erro } = estadoDasLeituras(bens, cadastro)

  // Passes on the promise of imprimirTermoDoLote, whose value VariosBens shows as an error when it
  // is not empty.
  const imprimirTermo = (termo: TermoDoLote<ResultadoDoPasso>) =>
    imprimirTermoDoLote(termo, {
      pessoas: destinos.pessoas,
      entreguePor: ator?.nome,
      termoTexto: config.data?.termoTexto,
      marcaDe,
    })

  // Searched again on each render, so the card follows the current data instead of a copy from the
  // moment of reading. The result is false for another tipo and undefined when the id is no longer
  // in the list.
  const bem = lido?.tipo === 'bem' && bens.data.find(({ id }) => id === lido.id)
  const item = lido?.tipo === 'item' && cadastro.itensPorId.get(lido.itemId)
  // Depends on the record found, not just on lido: if a bem leaves the list while its card is
  // open, this turns false and the reader reappears.
  const comResultado = !!(bem || item) || lido?.tipo === 'nao-achou'

  // The hidden reader stays mounted and can still call this, so the early return keeps a label in
  // front of the camera from replacing the open result. Nothing is signalled in that case.
  function ler(texto: string) {
    // Quem tem um resultado na tela fecha-o para ler outro.
    if (comResultado) return
    const achado = lerCodigo(texto, { ativos: bens.data, itens: cadastro.itens })
    // A "nao-achou" is also stored as a result, so a failed reading must be closed like any other
    // before the next one.
    sinalizarLeitura(achado.tipo !== 'nao-achou')
    setLido(achado)
  }

  const fechar = () => setLido(null)

  return (
    <Pagina>
      <TituloDaPagina />
      <Segmentos rotulo="O que fazer" valor={modo} opcoes={MODOS} aoMudar={setModo} />
      <FilaDoAlmoxarifado />
      {erro ? (
        <ErroComTentar mensagem={`Não consegui ler os códigos da empresa: ${erro}`} />
      ) : carregando ? (
        <Esqueleto linhas={6} altura="h-12" />
      ) : (
        <>
          {modo === 'posto' && <PainelAuditoria />}
          {modo === 'varios' && (
            <VariosBens ativos={bens.data} destinos={destinos} regras={regras} imprimirTermo={imprimirTermo} />
          )}
          {modo === 'um' && (
            <>
              {/* Escondida, a câmera continua ligada: o próximo código não espera por ela. */}
              <div className={comResultado ? 'hidden' : undefined}>
                <Cartao>
                  <LeitorNaTela aoLer={ler} />
                </Cartao>
              </div>
              {bem && (
                <BemLido
                  key={bem.id}
                  bem={bem}
                  destinos={destinos}
                  regras={regras}
                  imprimirTermo={imprimirTermo}
                  aoFechar={fechar}
                />
              )}
              {item && lido?.tipo === 'item' && (
                <ItemLido item={item} tamanho={lido.tamanho} cadastro={cadastro} aoFechar={fechar} />
              )}
              {lido?.tipo === 'nao-achou' && (
                <Aviso
                  papel="alert"
                  acoes={
                    <Botao variante="secundario" className="min-h-11" onClick={fechar}>
                      Ler outro código
                    </Botao>
                  }
                >
                  {lido.motivo ?? `“${lido.codigo}” não é de nenhum bem nem de nenhum item desta empresa.`}
                </Aviso>
              )}
            </>
          )}
        </>
      )}
    </Pagina>
  )
}
