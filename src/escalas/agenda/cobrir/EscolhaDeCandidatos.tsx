/*
 * Lets the user pick who will cover, from a short list of suggestions and from the whole team
 * behind filters. Both lists draw the same button and share the parent's `escolhidos` and
 * `aoAlternar`, so a person present in both is marked or unmarked in both at once. Only the filter
 * is local state; changing it hides rows but leaves the selection alone.
 */
import { Check } from 'lucide-react'
import { useMemo, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ListaDoFiltro } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import {
  type Candidato,
  contagemPorGrupo,
  cuidados,
  type FiltroDaEquipe,
  filtrarEquipe,
  type GrupoDaEquipe,
  gruposDaEquipe,
  impedimento,
  semPostoFixo,
} from '../equipeParaEscalar'
import type { Sugestao } from './sugestoesDeCobertura'

/**
 * The selection contract, handed down untouched to each button. `descansoDe` returns a text only
 * when the person would have a short rest, and undefined otherwise.
 */
interface Escolha {
  escolhidos: readonly string[]
  aoAlternar: (funcionarioId: string) => void
  descansoDe: (funcionarioId: string) => string | undefined
}

const ART_66 = 'O art. 66 da CLT pede 11h de descanso entre duas jornadas. O que faltar é pago como hora extra.'

/**
 * `razoes` and `ressalvas` default to empty because rows from the whole team carry only the
 * candidate, while suggested rows bring the full `Sugestao`.
 */
function BotaoDoCandidato({
  candidato,
  razoes = [],
  ressalvas = [],
  ...escolha
}: Escolha & Partial<Sugestao> & Pick<Sugestao, 'candidato'>) {
  const { funcionarioId, nome, cargo, postoAtual, vinculo } = candidato
  const escolhido = escolha.escolhidos.includes(funcionarioId)
  // An impediment disables the button only while the person is not chosen. Someone already chosen
  // who becomes impeded must stay clickable, or the user could not take them out.
  const impedido = impedimento(candidato)
  // The rest is not looked up for an impeded person, whose row shows the impediment alone in place
  // of the rest and the other cautions.
  const descanso = !impedido && escolha.descansoDe(funcionarioId)
  // Joins the candidate's own cautions with those of the suggestion, leaving out the ones that
  // start with "sem rosto". The match is on the text itself, so rewording that caution where it is
  // written would make it show here.
  const avisos = [...cuidados(candidato), ...ressalvas.filter(ressalva => !ressalva.startsWith('sem rosto'))]
  return (
    <button
      type="button"
      aria-pressed={escolhido}
      disabled={!!impedido && !escolhido}
      onClick={() => escolha.aoAlternar(funcionarioId)}
      className={juntarClasses(
        'flex w-full items-start gap-2.5 border-b border-slate-100 px-3 py-2 text-left text-xs -outline-offset-2 disabled:opacity-60',
        escolhido ? 'bg-marca-50' : 'enabled:hover:bg-slate-50',
      )}
    >
      <span
        aria-hidden
        className={juntarClasses(
          'mt-0.5 flex size-4 shrink-0 items-center justify-center rounded border',
          escolhido ? 'border-marca-600 bg-marca-600 text-white' : 'border-slate-400',
        )}
      >
        {escolhido && <Check size={12} />}
      </span>
      <span className="flex min-w-0 flex-col">
        <span className="text-sm font-medium text-slate-900">
          {nome}{' '}
          {vinculo === 'freelancer' && (
            <Selo tom="info" semPonto>
              FREELA
            </Selo>
          )}
        </span>
        <span className="text-slate-600">
          {cargo} · {postoAtual || seNaoTemPosto('sem posto fixo')}
        </span>
        {impedido && <span className="text-red-700">{impedido}</span>}
        {razoes.length > 0 && <span className="text-emerald-700">{razoes.join(' · ')}</span>}
        {descanso && (
          <span title={ART_66} className="text-amber-800">
            menos de 11h de descanso · {descanso}
          </span>
        )}
        {!impedido && avisos.length > 0 && <span className="text-amber-800">{avisos.join(' · ')}</span>}
      </span>
    </button>
  )
}

const CAIXA = 'overflow-y-auto rounded-lg border border-slate-200'

export function EscolhaDeCandidatos({
  equipe,
  sugestoes,
  ...escolha
}: Escolha & { equipe: readonly Candidato[]; sugestoes: readonly Sugestao[] }) {
  const [filtro, setFiltro] = useState<FiltroDaEquipe>({})
  // Merges the change into the latest filter, so the criteria add up: choosing a role keeps the
  // search text and the group.
  const mudar = (mudanca: FiltroDaEquipe) => setFiltro(atual => ({ ...atual, ...mudanca }))
  const visiveis = useMemo(() => filtrarEquipe(equipe, filtro), [equipe, filtro])
  // Options and counts come from the whole `equipe`, not from `visiveis`, so a group's number
  // doesn't shrink and no post vanishes from its list as other filters are applied.
  const opcoes = useMemo(() => {
    const contagem = contagemPorGrupo(equipe)
    // People with an empty `postoAtual` are gathered under this label, which then serves as a
    // filter value like a post name. It has to be the same text that `filtrarEquipe` recognises as
    // "no fixed post".
    const semPosto = semPostoFixo()
    return {
      grupos: Object.entries(gruposDaEquipe()).map(([id, nome]) => ({
        id,
        nome: `${nome} (${contagem[id as GrupoDaEquipe]})`,
      })),
      postos: [...new Set(equipe.map(({ postoAtual }) => postoAtual || semPosto))],
      cargos: [...new Set(equipe.map(({ cargo }) => cargo))],
    }
  }, [equipe])

  // The whole-team panel starts open only when there is nothing to suggest. The group filter turns
  // an empty choice into undefined, while the other lists pass the empty text on. Clearing from
  // the empty message is offered only when there is search text, and resets just that text,
  // leaving the remaining filters in place.
  return (
    <>
      {sugestoes.length > 0 && (
        <section aria-label="Sugeridos">
          <h5 className="mb-1 text-sm font-medium text-slate-700">Sugeridos</h5>
          <div className={CAIXA}>
            {sugestoes.map(sugestao => (
              <BotaoDoCandidato key={sugestao.candidato.funcionarioId} {...sugestao} {...escolha} />
            ))}
          </div>
        </section>
      )}
      <details open={!sugestoes.length} aria-label="Toda a equipe">
        <summary className="alvo flex cursor-pointer items-center text-sm font-medium text-marca-700">
          Escolher entre toda a equipe
        </summary>
        <div className="flex flex-col gap-2">
          <CaixaDeBusca
            valor={filtro.busca ?? ''}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar por nome, cargo ou posto"
          />
          <div className="grid gap-2 sm:flex">
            <ListaDoFiltro
              rotulo="Grupo"
              valor={filtro.grupo ?? ''}
              opcoes={opcoes.grupos}
              ordenar={false}
              aoMudar={grupo => mudar({ grupo: (grupo as GrupoDaEquipe) || undefined })}
            />
            <ListaDoFiltro
              rotulo="Posto atual"
              valor={filtro.postoAtual ?? ''}
              opcoes={opcoes.postos}
              aoMudar={postoAtual => mudar({ postoAtual })}
            />
            <ListaDoFiltro
              rotulo="Cargo"
              valor={filtro.cargo ?? ''}
              opcoes={opcoes.cargos}
              aoMudar={cargo => mudar({ cargo })}
            />
          </div>
          <LinhaDeMarcar checked={!!filtro.soLivres} aoMudar={soLivres => mudar({ soLivres })}>
            Só quem está livre
          </LinhaDeMarcar>
          <div className={`max-h-80 ${CAIXA}`}>
            <ListaLonga itens={visiveis} idDe={({ funcionarioId }) => funcionarioId}>
              {candidato => <BotaoDoCandidato candidato={candidato} {...escolha} />}
            </ListaLonga>
            {!visiveis.length && (
              <MensagemVazia
                message="Ninguém neste filtro."
                aoLimpar={filtro.busca ? () => mudar({ busca: '' }) : undefined}
              />
            )}
          </div>
        </div>
      </details>
    </>
  )
}
