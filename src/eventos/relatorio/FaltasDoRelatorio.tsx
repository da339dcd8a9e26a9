import { Aviso } from '@/data/ui/avisos/Aviso'
import type { RelatorioNaTela } from './useRelatorioDaNoite'

/** O que não deixa fechar, e o que só faz falta. */
export const FaltasDoRelatorio = ({
  bloqueiam,
  avisos,
}: Pick<RelatorioNaTela['conferencia'], 'bloqueiam' | 'avisos'>) => (
  <>
    {bloqueiam.length > 0 && (
      <Aviso gravidade="impede">
        <ul className="list-disc pl-4">
          {bloqueiam.map(texto => (
            <li key={texto}>{texto}</li>
          ))}
        </ul>
      </Aviso>
    )}
    {avisos.length > 0 && (
      <details className="text-sm text-slate-700">
        <summary className="alvo flex cursor-pointer items-center font-medium">
          {avisos.length === 1 ? 'Falta 1 informação' : `Faltam ${avisos.length} informações`}, e dá para fechar sem
        </summary>
        <ul className="list-disc pl-5">
          {avisos.map(texto => (
            <li key={texto}>{texto}</li>
          ))}
        </ul>
      </details>
    )}
  </>
)
