/*
 * Renders an impact preview: the summary, the effect on each scope with its examples, the line
 * about future items and, below the box, the impediments as blocking notices.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { PreviaDeImpacto } from '../valores/tipos'
import { linhaDasFuturas, linhaDoAlcance, linhasDosExemplos } from './textosDaPrevia'

/**
 * The texts of examples and impediments serve as React keys, so they must not repeat among
 * siblings; the Set guarantees this for impediments. The paragraph for future items hides itself
 * when it has no text.
 */
export const CaixaDaPrevia = ({ previa, rotulo }: { previa: PreviaDeImpacto; rotulo: (chave: string) => string }) => (
  <>
    <div className="flex flex-col gap-1.5 rounded-md bg-slate-50 p-3 text-sm break-words text-slate-700">
      <p>
        <strong className="text-slate-900">O que muda:</strong> {previa.resumo}
      </p>
      {Object.entries(previa.porAlcance).map(([alcance, impacto]) => (
        <div key={alcance}>
          <p>{linhaDoAlcance(alcance, impacto)}</p>
          {linhasDosExemplos(impacto).map(linha => (
            <p key={linha} className="pl-4 text-xs text-slate-600">
              {linha}
            </p>
          ))}
        </div>
      ))}
      <p className="empty:hidden">{linhaDasFuturas(previa, rotulo)}</p>
    </div>
    {[...new Set(previa.impedimentos)].map(impedimento => (
      <Aviso key={impedimento} gravidade="impede">
        {impedimento}
      </Aviso>
    ))}
  </>
)
