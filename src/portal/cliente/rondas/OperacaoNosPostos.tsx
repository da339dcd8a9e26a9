/*
 * Shows what was checked at a client's posts in a period: supervisors' visits first, then the
 * checklists filled in there. A single server call brings both lists, read by useLeitura under a
 * key made of the period and the post. Each list has its own section, drawn only if it has items,
 * and each item is drawn by Visita or Rotina from the data already received, with no further
 * reading.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Periodo } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { RotinaNoPortal, VisitaNoPortal } from '../tipos'
import { horaOuTraco, horasDe } from './quemFez'
import { PontoDeEstado, SinalDeEstado } from './SinalDeEstado'

/**
 * The badge compares checks done with checks due: 3 of 4 takes the attention tone, 4 of 4 the ok
 * tone. With obrigTotal 0 there is nothing to compare and the badge is left out.
 */
function Visita({ visita }: { visita: VisitaNoPortal }) {
  const { postoNome, data, supervisor, chegada, saida, permMin, obrigOk, obrigTotal, fotos } = visita
  // Empty pieces are dropped when the line is joined, so no stray separator is left. permMin is
  // compared with null on purpose: a stay of 0 minutes still reads "0 min no posto", and only an
  // unknown one disappears.
  const quando = [diaBr(data), `supervisor ${supervisor}`, horasDe(chegada, saida)]
  return (
    <div className="flex flex-col gap-2 border-t border-slate-100 py-3 text-sm">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-1">
        <div className="min-w-0 flex-1 basis-60">
          <p className="font-medium text-slate-900">{postoNome || 'Posto'}</p>
          <p className="text-slate-600 tabular-nums">
            {[...quando, permMin !== null && `${permMin} min no posto`].filter(Boolean).join(' · ')}
          </p>
        </div>
        {obrigTotal > 0 && (
          <SinalDeEstado tom={obrigOk >= obrigTotal ? 'ok' : 'atencao'}>
            {obrigOk}/{obrigTotal} verificações
          </SinalDeEstado>
        )}
      </div>
      {fotos.length > 0 && (
        <ul className="flex flex-wrap gap-2">
          {fotos.map(({ url, nome }) => (
            <li key={url}>
              <a href={url} target="_blank" rel="noreferrer" title={nome}>
                <img
                  src={url}
                  alt={nome || 'Foto da visita'}
                  loading="lazy"
                  className="size-16 rounded-md object-cover"
                />
              </a>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}

/**
 * The list of pending items decides the badge, not the two counts. With no pending items it says
 * that all is in order, without looking at conformes; with one pending item and 9 of 10 it reads
 * "9/10 conformes" in the attention tone, and the item is listed below with its note and photo
 * when it has them.
 */
function Rotina({ rotina }: { rotina: RotinaNoPortal }) {
  const { checklistNome, data, em, funcionarioNome, conformes, totalRespostas, pendencias } = rotina
  return (
    <div className="flex flex-col gap-2 border-t border-slate-100 py-3 text-sm">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-1">
        <div className="min-w-0 flex-1 basis-60">
          <p className="font-medium text-slate-900">{checklistNome}</p>
          <p className="text-slate-600 tabular-nums">
            {[diaBr(data), horaOuTraco(em), funcionarioNome].filter(Boolean).join(' · ')}
          </p>
        </div>
        {pendencias.length ? (
          <SinalDeEstado tom="atencao">
            {conformes}/{totalRespostas} conformes
          </SinalDeEstado>
        ) : (
          <SinalDeEstado tom="ok">Tudo conforme</SinalDeEstado>
        )}
      </div>
      {pendencias.length > 0 && (
        <ul className="flex flex-col gap-1">
          {pendencias.map(({ itemId, nome, obs, fotoUrl }) => (
            <li key={itemId} className="flex flex-wrap items-center gap-x-2 text-slate-700">
              <PontoDeEstado tom="atencao" />
              <span className="font-medium text-slate-900">{nome}</span>
              {obs && <span>“{obs}”</span>}
              {fotoUrl && (
                <a
                  href={fotoUrl}
                  target="_blank"
                  rel="noreferrer"
                  className="font-medium text-marca-700 underline underline-offset-2"
                >
                  Ver a foto
                </a>
              )}
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}

const buscarOperacaoDoCliente =
  noServidor<typeof import('../servidor/portalOperacaoCliente.funcao')>('portalOperacaoCliente')

/**
 * An empty postoId stands for no choice of post, and the request then goes out without a list of
 * posts.
 */
interface Props {
  pedido: { clienteId?: string }
  postoId: string
  periodo: Periodo
}

/** O que os supervisores e as equipes conferiram nos postos. */
export function OperacaoNosPostos({ pedido, postoId, periodo }: Props) {
  // Null for an invalid period, in which case the component draws nothing at all. Otherwise a new
  // period or post gives a new key, and so a separate reading.
  const chave = periodoValido(periodo) ? JSON.stringify([periodo, postoId]) : null
  // The server takes a list of posts, so a single choice is wrapped: 'p1' goes as postos ['p1'].
  // Spreading an empty string adds no field, which keeps postos out of the request altogether.
  const { atual } = useLeitura(chave, () =>
    buscarOperacaoDoCliente({
      ...pedido,
      inicio: periodo.de,
      fim: periodo.ate,
      ...(postoId && { postos: [postoId] }),
    }),
  )
  // This return has to come after useLeitura, because React needs the same hooks to run in the
  // same order on every render.
  if (!chave) return null
  if (atual?.erro)
    return <Aviso gravidade="impede">{mensagemDeErro(atual.erro, 'ler as visitas e os checklists')}</Aviso>
  // With errors already handled above, a missing value can only mean that the answer has not
  // arrived. From here on atual.valor is certain to exist.
  if (!atual?.valor) return <Esqueleto linhas={5} altura="h-16" />
  const { visitas, rotinas } = atual.valor
  // The empty note needs both lists to be empty. If only one is, its section is simply left out
  // and the other stands alone.
  if (!visitas.length && !rotinas.length) return <Vazio titulo="Nenhuma visita nem checklist neste período" />
  return (
    <>
      {visitas.length > 0 && (
        <section aria-label="Visitas de supervisão" className="cartao">
          <h3 className="font-semibold text-slate-900">Visitas de supervisão aos seus postos</h3>
          <p className="mb-3 text-sm text-slate-600">
            Chegada e saída registradas automaticamente pelo GPS do supervisor, com as fotos.
          </p>
          <ListaLonga itens={visitas} idDe={({ id }) => id} alturaDoItem={140} porBloco={12}>
            {visita => <Visita visita={visita} />}
          </ListaLonga>
        </section>
      )}
      {rotinas.length > 0 && (
        <section aria-label="Checklists dos postos" className="cartao">
          <h3 className="font-semibold text-slate-900">Rotinas conferidas nos seus postos</h3>
          <p className="mb-3 text-sm text-slate-600">
            Checklists diários combinados com você. Item com problema vem com observação e foto do local.
          </p>
          <ListaLonga itens={rotinas} idDe={({ id }) => id} alturaDoItem={80} porBloco={12}>
            {rotina => <Rotina rotina={rotina} />}
          </ListaLonga>
        </section>
      )}
    </>
  )
}
