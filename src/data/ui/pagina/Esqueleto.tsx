import { juntarClasses } from '../../texto/basico'

/** Aparece só depois de 300 ms: uma leitura rápida não pisca na tela. */
export const Esqueleto = ({ linhas = 3, altura = 'h-4' }: { linhas?: number; altura?: string }) => (
  <div role="status" aria-label="Carregando" className="animate-esperar">
    <div className="flex animate-pulse flex-col gap-2.5">
      {Array.from({ length: linhas }, (_, i) => (
        <div key={i} className={juntarClasses('w-full rounded-md bg-slate-200/80', altura)} />
      ))}
    </div>
  </div>
)
