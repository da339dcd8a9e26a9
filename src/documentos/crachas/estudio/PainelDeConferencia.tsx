/*
 * Shows what the open model still lacks, each item beside a button that deals with it. Missing
 * fields come from pendenciasDoModelo and their button adds the field; empty free-text boxes come
 * from textosVazios and their button only selects the box, leaving the user to fill or swap it.
 * Nothing is stored here.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { campoDoCatalogo } from '../modelo/catalogoDeCampos'
import { pendenciasDoModelo, textosVazios } from '../modelo/pendenciasDoModelo'
import type { Estudio } from './useEstudio'

/**
 * The key is picked by paraVigilante.
 */
const TUDO_CERTO = {
  vigilante: 'Todos os campos exigidos pela IN 340/2026 estão no crachá.',
  comum: 'O crachá tem os campos essenciais de identificação.',
}

/** O que o modelo ainda não traz, com o botão que resolve. */
export function PainelDeConferencia({ estudio }: { estudio: Estudio }) {
  const { modelo, por, escolher } = estudio
  if (!modelo) return null
  const { paraVigilante } = modelo
  // Worked out again on each render from the current model, so an entry goes away once the model
  // no longer has that gap.
  const pendencias = pendenciasDoModelo(modelo)
  // Kept apart from the pending fields: the all-clear sentence looks only at pendencias, so it can
  // appear above a list of empty boxes.
  const vazios = textosVazios(modelo)
  return (
    <section className="cartao">
      <h3 className="mb-2 text-sm font-semibold text-slate-900">
        Conferência{paraVigilante && ' — IN 340/2026, art. 8º'}
      </h3>
      {!pendencias.length && (
        <p className="text-sm text-emerald-800">{TUDO_CERTO[paraVigilante ? 'vigilante' : 'comum']}</p>
      )}
      <ul className="flex flex-col gap-2.5">
        {pendencias.map(({ campo, legal, motivo }) => (
          <li key={campo} className="flex flex-wrap items-center gap-x-3 gap-y-1.5 text-sm">
            <Selo tom={legal ? 'grave' : 'atencao'}>{legal ? 'Exigido por lei' : 'Recomendado'}</Selo>
            <span className="min-w-0 flex-1 basis-60">{motivo}</span>
            <Botao variante="escritorio" onClick={() => por({ tipo: 'campo', campo })}>
              Pôr {campoDoCatalogo(campo).rotulo.toLocaleLowerCase('pt-BR')} no crachá
            </Botao>
          </li>
        ))}
        {vazios.map(caixa => (
          <li key={caixa.id} className="flex flex-wrap items-center gap-x-3 gap-y-1.5 text-sm">
            <Selo tom="atencao">Caixa vazia ({caixa.face})</Selo>
            <span className="min-w-0 flex-1 basis-60">
              Texto livre sem conteúdo — vai sair em branco. Quer trocar por um campo (o nome de guerra, por exemplo)?
            </span>
            <Botao variante="escritorio" onClick={() => escolher(caixa)}>
              Abrir esta caixa
            </Botao>
          </li>
        ))}
      </ul>
    </section>
  )
}
