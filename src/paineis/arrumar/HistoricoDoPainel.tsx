/*
 * Shows the saved versions of the panel in a window and hands the chosen one to the caller. The
 * list is fetched when it mounts, and one state value decides between loading, failure, empty and
 * the list itself. Nothing is restored here: what loading a version means is up to aoCarregar.
 */
import { useEffect, useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { lerArranjo } from '../quadro/arranjo/arranjo'
import { buscarVersoes, type VersaoDoPainel } from './versoes'

/**
 * An arrangement that lerArranjo can't read is described as the system default, which is also what
 * the page loads for it. Roles with their own panel are listed after the general count: with A and
 * B, the text ends in "painel próprio: A, B".
 */
function resumoDaVersao({ arranjo }: Pick<VersaoDoPainel, 'arranjo'>): string {
  const lido = lerArranjo(arranjo)
  if (!lido) return 'painel padrão do sistema'
  const proprios = Object.keys(lido.papeis)
  const geral = pluralizar(lido.geral.length, 'cartão', 'cartões')
  return proprios.length ? `${geral} · painel próprio: ${proprios.join(', ')}` : geral
}

/**
 * null is still loading, `falha` is a failed read, and an empty array is a good answer with no
 * versions.
 */
type Lidas = VersaoDoPainel[] | { falha: string } | null

const Frase = ({ children }: { children: string }) => <p className="text-sm text-slate-700">{children}</p>

function Versoes({ aoCarregar }: { aoCarregar: (versao: VersaoDoPainel) => void }) {
  const [lidas, setLidas] = useState<Lidas>(null)
  useEffect(() => {
    // The answer may arrive after the window's content is gone; the cleanup lowers this flag so
    // that it is dropped.
    let aberta = true
    const receber = (resposta: Lidas) => aberta && setLidas(resposta)
    buscarVersoes().then(receber, erro => receber({ falha: motivoDoErro(erro) }))
    return () => {
      aberta = false
    }
  }, [])
  // This test must come first: `in` throws on null, and the length can only be read once the
  // failure is ruled out.
  if (!lidas) return <Frase>Carregando…</Frase>
  if ('falha' in lidas) return <Frase>{`Não consegui ler o histórico: ${lidas.falha}.`}</Frase>
  if (!lidas.length) return <Frase>Nenhuma versão salva ainda. Cada vez que o painel é salvo, uma entra aqui.</Frase>
  // The first item is labelled as the last saved, so buscarVersoes has to give the newest first.
  // The index in the key keeps two versions with the same time apart.
  return (
    <ul className="divide-y divide-slate-200 text-sm">
      {lidas.map((versao, i) => (
        <li key={`${versao.em}/${i}`} className="flex flex-wrap items-center justify-between gap-3 py-2.5">
          <div className="min-w-0 flex-1 basis-60">
            <p className="font-medium text-slate-900">
              {dataHoraBrAs(versao.em)}
              {i === 0 && ' · a última salva'}
            </p>
            <p className="text-slate-600">
              {versao.por || 'Sem autor'} · {resumoDaVersao(versao)}
            </p>
          </div>
          <Botao variante="secundario" onClick={() => aoCarregar(versao)}>
            Carregar no editor
          </Botao>
        </li>
      ))}
    </ul>
  )
}

interface Props {
  aberto: boolean
  aoFechar: () => void
  aoCarregar: (versao: VersaoDoPainel) => void
}

export const HistoricoDoPainel = ({ aberto, aoFechar, aoCarregar }: Props) => (
  <Janela open={aberto} aoFechar={aoFechar} title="Histórico do painel" size="lg">
    <Versoes aoCarregar={aoCarregar} />
  </Janela>
)
