import { Printer } from 'lucide-react'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { fraseDaResposta } from './respostas'
import type { CopiaRespondida } from './useCopiasRespondidas'
import { useImpressaoDepoisDeLer } from './useImpressaoDepoisDeLer'

interface Props {
  copias: readonly CopiaRespondida[]
  /** Entre as linhas de uma lista, onde um título pesaria. */
  semTitulo?: boolean
  /** O papel inteiro, com a resposta, pronto para imprimir. */
  papel: (copia: CopiaRespondida) => Promise<string>
}

/** O que a pessoa respondeu no portal, e o papel a que respondeu: é a prova, também depois de ele dar lugar a outro. */
export function CopiasRespondidas({ copias, semTitulo, papel }: Props) {
  const imprimir = useImpressaoDepoisDeLer()
  if (!copias.length) return null
  const lista = (
    <ul className="divide-y divide-slate-200 text-sm">
      {copias.map(copia => (
        <li
          key={`${copia.colecao}/${copia.id}`}
          className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 py-2"
        >
          <div className="min-w-0 flex-1 basis-64">
            <p className="text-slate-900">
              {fraseDaResposta(copia.tipo, copia.ciencia)}
              {semTitulo && ', no portal'}
            </p>
            {copia.ciencia.ressalva && (
              <p className="mt-0.5 break-words whitespace-pre-line text-slate-600">{copia.ciencia.ressalva}</p>
            )}
          </div>
          <Botao
            variante="escritorio"
            icone={<Printer aria-hidden size={14} />}
            onClick={() => void imprimir(() => papel(copia), 'o papel')}
          >
            Imprimir
          </Botao>
        </li>
      ))}
    </ul>
  )
  return semTitulo ? lista : <BlocoDaJanela titulo="Respondido no portal">{lista}</BlocoDaJanela>
}
