/*
 * Shows the change log of one employee record, newest entry first, reading it page by page from a
 * server function. A hook holds the entries, the cursor for older ones and the last error in one
 * state object: an effect reads the first page and merges it in, while the button at the bottom
 * appends the next older page. Rendering takes that state, groups the entries by day label,
 * derives the summary figures and hands each entry to a card. The order of the list matters
 * throughout, because the figures and the day groups take the first match as the most recent one.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { History } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { limitesDe } from '@/sessao/permissoes/limites'
import type { PaginaDoHistorico } from '../servidor/historicoDaFicha.funcao'
import { CartaoDoRegistro } from './CartaoDoRegistro'
import { autorDoRegistro, type ContextoDoHistorico, rotuloDoDia } from './historico'
import type { RegistroDaFicha } from './registroDoHistorico'
import type { FichaAberta, PropsDaAba } from './tipos'

/**
 * The server module appears here just as a type, which is erased on compile, so the string is what
 * selects the function at run time. A null cursor asks for the first page.
 */
async function lerPagina(fichaId: string, depoisDe: PaginaDoHistorico['seguinte']): Promise<PaginaDoHistorico> {
  const chamar = noServidor<typeof import('../servidor/historicoDaFicha.funcao')>('historicoDaFicha')
  return chamar({ fichaId, depoisDe })
}

/**
 * The error sits beside the page so that a failed read can keep the entries already on screen. A
 * null erro means the latest read to settle succeeded.
 */
interface Lido extends PaginaDoHistorico {
  erro: unknown
}

/** O histórico da mais nova para a mais antiga, em dia com a ficha. */
function useHistorico({ id, guardada }: FichaAberta) {
  // Stays null until the first read settles, which is what the skeleton in the component waits
  // for.
  const [lido, setLido] = useState<Lido | null>(null)
  // Its value is never shown; raising it re-runs the effect below.
  const [tentativa, setTentativa] = useState(0)
  const [lendoMais, setLendoMais] = useState(false)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a ficha que muda na tela acabou de ganhar uma entrada.
  useEffect(() => {
    if (!id) return
    // Belongs to one run of the effect. The cleanup turns it off, so a late answer for a previous
    // id or an earlier saved state is dropped.
    let vale = true
    lerPagina(id, null).then(
      ({ registros, seguinte }) =>
        vale &&
        setLido(antes => {
          // A re-read brings the first page again, so repeated ids are removed from the old list
          // before joining. With 4, 3, 2, 1 on screen and a new page of 5, 4, the old part becomes
          // 3, 2, 1 and the result is 5, 4, 3, 2, 1. The earlier cursor is then kept, since it
          // points past entry 1; taking the new one would load 3 again. When nothing old remains,
          // the cursor of the new page is used.
          const novos = new Set(registros.map(registro => registro.id))
          const antigos = antes?.registros.filter(registro => !novos.has(registro.id)) ?? []
          return {
            registros: [...registros, ...antigos],
            seguinte: antigos.length ? antes!.seguinte : seguinte,
            erro: null,
          }
        }),
      erro => vale && setLido(antes => ({ registros: [], seguinte: null, ...antes, erro })),
    )
    return () => {
      vale = false
    }
  }, [id, guardada, tentativa])

  // Does nothing without a cursor, which is how the end of the history is marked. On failure the
  // cursor is left as it was, so the same page can be asked for again; on success any earlier
  // error is cleared.
  async function lerMais() {
    if (!id || !lido?.seguinte) return
    setLendoMais(true)
    try {
      const { registros, seguinte } = await lerPagina(id, lido.seguinte)
      setLido(antes => antes && { registros: [...antes.registros, ...registros], seguinte, erro: null })
    } catch (erro) {
      setLido(antes => antes && { ...antes, erro })
    } finally {
      setLendoMais(false)
    }
  }

  // Retrying re-reads the first page even when the failure came from loading older entries; the
  // merge keeps those already loaded.
  return { lido, lendoMais, lerMais, tentarDeNovo: () => setTentativa(n => n + 1) }
}

/**
 * A Map keeps insertion order, so days come out in the order their first entry appears. Entries
 * labelled A, A, B give two groups, A with two entries and B with one.
 */
function porDia(registros: readonly RegistroDaFicha[], agora: number): [dia: string, registros: RegistroDaFicha[]][] {
  const dias = new Map<string, RegistroDaFicha[]>()
  for (const registro of registros) {
    const dia = rotuloDoDia(registro.quando, agora)
    dias.set(dia, [...(dias.get(dia) ?? []), registro])
  }
  return [...dias]
}

/**
 * Expects the newest entry first: the first item is the latest change, and find stops at the
 * latest one that touched bank data.
 */
function numerosDoHistorico(registros: readonly RegistroDaFicha[], temMais: boolean, agora: number): Indicador[] {
  const [ultimo] = registros
  const doBanco = registros.find(({ mexeuNoBanco }) => mexeuNoBanco)
  // An entry without an author adds an empty array, which flatMap removes. Authors a, none, a, b
  // therefore count as 2 people.
  const pessoas = new Set(registros.flatMap(({ autorUid }) => autorUid ?? []))
  // While older pages remain, the count covers just what is loaded, and the caption has to say so.
  const alcance = temMais ? `nas últimas ${registros.length} mudanças` : 'desde o cadastro'
  return [
    ...(ultimo
      ? [{ rotulo: 'Última mudança', valor: rotuloDoDia(ultimo.quando, agora), apoio: autorDoRegistro(ultimo).nome }]
      : []),
    { rotulo: 'Pessoas que mexeram', valor: pessoas.size, apoio: alcance },
    {
      rotulo: 'Dados bancários',
      valor: doBanco ? rotuloDoDia(doBanco.quando, agora) : 'Sem mudança',
      apoio: doBanco ? autorDoRegistro(doBanco).nome : alcance,
    },
  ]
}

/** Quem mudou o quê nesta ficha, e quando. */
export function AbaHistorico({ ficha }: PropsDaAba) {
  const { empresas, parametros, pode } = ficha
  const { lido, lendoMais, lerMais, tentarDeNovo } = useHistorico(ficha)
  const [comInternos, setComInternos] = useState(false)
  const { ator } = useAuth()
  const contexto = useMemo<ContextoDoHistorico>(() => {
    // Quem só cuida de algumas empresas não recebe as outras: a de que a pessoa veio continua a existir.
    const semNome = ator && !limitesDe(ator).empresas.length ? null : false
    return {
      podeVerSalario: pode.lerTudo,
      // Gives the name when the company is found. Otherwise undefined means the list is empty,
      // null means an actor without company limits found no such company, and false means the list
      // may be partial for this actor.
      nomeDaEmpresa: id => empresas.find(empresa => empresa.id === id)?.nome ?? (empresas.length ? semNome : undefined),
      nomeDoPerfil: id => parametros.perfis.find(perfil => perfil.id === id)?.nome ?? null,
    }
  }, [ator, pode.lerTudo, empresas, parametros.perfis])
  // Must come before the loading test: without an id the effect reads nothing, so the skeleton
  // would stay forever.
  if (!ficha.id)
    return (
      <SecaoDaPagina>
        <Vazio icone={<History aria-hidden />} titulo="O histórico começa quando a ficha for salva" />
      </SecaoDaPagina>
    )
  if (!lido) return <Esqueleto linhas={4} altura="h-20" />

  // Taken once per render so that the figures and the day headings are labelled against the same
  // instant.
  const agora = agoraEmMs()
  const { registros, seguinte, erro } = lido
  return (
    <>
      {erro !== null && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o histórico')} aoTentar={tentarDeNovo} />}
      {registros.length > 0 && pode.lerTudo && (
        <Indicadores itens={numerosDoHistorico(registros, seguinte !== null, agora)} />
      )}
      {registros.length === 0 && erro === null && (
        <SecaoDaPagina>
          <Vazio
            icone={<History aria-hidden />}
            titulo="Nenhuma mudança guardada"
            dica="As próximas aparecem aqui, com quem as fez."
          />
        </SecaoDaPagina>
      )}
      {porDia(registros, agora).map(([dia, doDia]) => (
        <section key={dia} className="flex flex-col gap-2">
          <h3 className="text-sm font-semibold text-slate-700">{dia}</h3>
          {doDia.map(registro => (
            <CartaoDoRegistro
              key={registro.id}
              registro={registro}
              daJuntada={registro.fichaId !== ficha.id}
              contexto={contexto}
              comInternos={comInternos}
            />
          ))}
        </section>
      ))}
      <div className="flex flex-wrap items-center gap-x-4">
        {seguinte && (
          <Botao variante="secundario" disabled={lendoMais} onClick={() => void lerMais()}>
            {lendoMais ? 'Lendo…' : 'Ver mais antigas'}
          </Botao>
        )}
        {registros.length > 0 && pode.lerTudo && (
          <LinhaDeMarcar data-sem-aviso checked={comInternos} aoMudar={setComInternos}>
            Mostrar ajustes internos do sistema
          </LinhaDeMarcar>
        )}
      </div>
    </>
  )
}
