/*
 * Compares the staff a post should have with those allocated and expected today, and lets an
 * editor pull the planned numbers from the contract. useEfetivo joins allocations, team records,
 * holidays and absences into coverage lines and a list of who is out. Pulling either updates this
 * post directly or, when the contract is shared with other posts, opens a window to divide the
 * staff. The same window can open by itself right after a post is created. What the user may see
 * of other posts decides whether they come from the props or from the server.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { type ReactNode, useEffect, useEffectEvent, useMemo, useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { quemNaoSeEspera } from '@/cadastro/situacaoDaPessoa'
import { somarDias } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { Contrato } from '@/faturamento/tipos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { limitesDe } from '@/sessao/permissoes/limites'
import { casarComAsLinhas, type LinhaDeCobertura, linhasDaEquipe } from '../agenda/efetivo'
import { rotulosDeAusencia } from '../agenda/rotulosDeAusencia'
import { useAusencias } from '../agenda/useAusencias'
import { entradaNoTurno } from '../jornada/turnosDe12Horas'
import type { Lotacao, Posto } from '../tipos'
import { foraHoje, textoDaVolta } from './foraHoje'
import { type ContratoARepartir, JanelaDeQuemFica } from './JanelaDeQuemFica'
import { type CorDoPonto, PontoDeCor } from './PontoDeCor'
import { contratoDoEfetivo, outrosDoContrato, type PostoDoContrato } from './repartirContrato'
import { esperavaOutros, puxarPrevistosDoContrato } from './salvarPosto'

const efetivoNosOutrosPostos =
  noServidor<typeof import('./servidor/efetivoNosOutrosPostos.funcao')>('efetivoNosOutrosPostos')

/** Uma ausência lançada num registro só pode ter começado bem antes de hoje. */
const DIAS_PARA_TRAS = 120

/**
 * Reads the people behind the allocations and returns the coverage lines, who is out today and the
 * joined loading state. The lines are computed even while the reads are incomplete, so the caller
 * must look at carregando before showing them.
 */
function useEfetivo({ id, previstos = [] }: Posto, lotacoes: readonly Lotacao[], hoje: string) {
  const ids = lotacoes.map(({ funcionarioId }) => funcionarioId)
  const daEquipe = onde('funcionarioId', 'in', ids)
  const quadro = useQuadroDaEquipe()
  // With no allocations there are no ids to filter by, so neither holidays nor absences are
  // queried.
  const ferias = useCollection(ids.length ? 'ferias' : semColecao, daEquipe)
  const desde = onde('data', '>=', somarDias(hoje, -DIAS_PARA_TRAS))
  const ocorrencias = useAusencias(ids.length ? [daEquipe, desde] : null)
  const cargos = useMemo(() => new Map(quadro.data.map(({ id, cargo }) => [id, cargo])), [quadro.data])

  const fora = foraHoje(id, lotacoes, rotulosDeAusencia(ocorrencias.data, ferias.data), hoje)
  const naoSeEspera = useMemo(() => quemNaoSeEspera(quadro.data), [quadro.data])
  // Someone counts as present only if expected today and not in fora. The comparison is by object
  // identity, so foraHoje has to return the very allocations it received, not copies.
  const presentes = lotacoes
    .filter(lotacao => !naoSeEspera(lotacao.funcionarioId, hoje) && !fora.some(ausente => ausente.lotacao === lotacao))
    .map(lotacao => ({ funcao: cargos.get(lotacao.funcionarioId), horaEntrada: entradaNoTurno(lotacao) }))
  return {
    fora,
    linhas: casarComAsLinhas(linhasDaEquipe(previstos), presentes),
    ...juntarLeituras(quadro, ferias, ocorrencias),
  }
}

const Etiqueta = ({ cor, children }: { cor: CorDoPonto; children: ReactNode }) => (
  <li className="rounded-md border border-slate-200 bg-white px-2 py-1 text-xs text-slate-800 tabular-nums">
    <PontoDeCor cor={cor} />
    {children}
  </li>
)

/**
 * Picks the dot colour and the note of a line. With 3 planned and 2 present it is amber with
 * "faltam 1", and with 3 of 3 it is green with no note. A null index marks people whose function
 * matches no planned line.
 */
function situacaoDaLinha({ indice, previsto, real }: LinhaDeCobertura): [CorDoPonto, string] {
  if (indice === null) return ['azul', ' · fora do previsto']
  // The maximum keeps the note from showing a negative number when nothing is planned: 0 - 1
  // becomes 0.
  return previsto > 0 && real >= previsto ? ['verde', ''] : ['ambar', ` · faltam ${Math.max(0, previsto - real)}`]
}

interface Props {
  posto: Posto
  lotacoes: readonly Lotacao[]
  contratos: readonly Contrato[]
  /** Todos os que a pessoa vê. */
  postos: readonly Posto[]
  /** Acabou de se criar: se o contrato tem outros, pergunta logo quem fica neste. */
  novo: boolean
}

export function EfetivoDoPosto({ posto, lotacoes, contratos, postos, novo }: Props) {
  const { ator } = useAuth()
  const notify = useToast()
  const hoje = diaDeHoje()
  const { fora, linhas, carregando, erro } = useEfetivo(posto, lotacoes, hoje)
  const [puxando, setPuxando] = useState(false)
  // Only someone whose access is not limited to certain posts can divide the contract among the
  // others, since the postos prop holds just what the user sees.
  const mudaOsOutros = !!ator && !limitesDe(ator).postos.length
  const [aRepartir, setARepartir] = useState<ContratoARepartir | null>(null)
  // An effect event reads the current props without becoming a dependency, so the question is
  // raised on mount and not again when the lists change.
  const perguntarQuemFica = useEffectEvent(() => {
    const contrato = novo && mudaOsOutros && contratoDoEfetivo(posto, contratos)
    // The contract found must be the one linked to the post: one reached in some other way does
    // not raise the question unprompted.
    if (!contrato || contrato.id !== posto.contratoId) return
    const outros = outrosDoContrato(postos, contrato.id, posto.id)
    if (outros.length) setARepartir({ contrato, outros, mudaOsOutros })
  })
  // Só depois de a gaveta abrir: aberta com ela, a janela ficaria por baixo.
  useEffect(() => perguntarQuemFica(), [])

  // A user limited to some posts can't add up the others from the props, so the server supplies
  // their planned staff. It arrives as one combined entry with an empty id and a generic name,
  // because it stands for no single post.
  async function lerOutros({ id }: Contrato): Promise<readonly PostoDoContrato[]> {
    if (mudaOsOutros) return outrosDoContrato(postos, id, posto.id)
    const { outros, previstos } = await efetivoNosOutrosPostos({ postoId: posto.id, contratoId: id })
    return outros ? [{ id: '', nome: 'outros postos', previstos }] : []
  }

  // Asks before overwriting when other posts share the contract, or when esperavaOutros says this
  // post was counting on some. Otherwise the planned staff is pulled straight away. With no
  // contract found, the others are not looked up and puxarPrevistosDoContrato gets the case along
  // with notify.
  async function puxar() {
    setPuxando(true)
    try {
      const contrato = contratoDoEfetivo(posto, contratos)
      // Stays inside the try because it may call the server: if that fails, the user is told and
      // nothing is pulled on incomplete numbers.
      const outros = contrato && (await lerOutros(contrato))
      if (outros?.length || (contrato && esperavaOutros(posto, contrato)))
        setARepartir({ contrato: contrato!, outros: outros!, mudaOsOutros })
      else await puxarPrevistosDoContrato(posto, contratos, notify)
    } catch (erro) {
      notify(mensagemDeErro(erro, 'ver os outros postos do contrato'), 'error')
    }
    // Runs after success and after a caught failure alike, so the button is enabled again in both
    // cases.
    setPuxando(false)
  }

  // The list of who is out waits for loading to end, as the coverage lines do, because both come
  // from the same reads. The 12x36 note accepts the scale written with or without spaces and in
  // either case, such as "12 X 36".
  return (
    <section className="flex flex-col gap-2.5 rounded-lg border border-slate-200 bg-slate-50 p-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="text-sm font-semibold text-slate-900">Colaboradores previstos × escalados</h3>
        {ator && atorPode(ator, 'editar') && (
          <Botao variante="escritorio" disabled={puxando} onClick={puxar}>
            {puxando ? 'Puxando…' : 'Puxar do contrato'}
          </Botao>
        )}
      </div>
      {erro && <Aviso>{mensagemDeErro(erro, 'ler quem está fora hoje')}</Aviso>}
      {carregando ? (
        <Esqueleto linhas={1} altura="h-6" />
      ) : linhas.length === 0 ? (
        <NotaDoFormulario>
          Nada previsto ainda. Use "Puxar do contrato" para trazer as funções compradas: é o que mostra o buraco antes
          de o cliente ver.
        </NotaDoFormulario>
      ) : (
        <ul className="flex flex-wrap gap-1.5">
          {linhas.map(linha => {
            const [cor, nota] = situacaoDaLinha(linha)
            // Lines outside the plan have a null index, so their label serves as key. The ??
            // matters here: index 0 is a valid key and must not fall through to the label. A
            // planned number of 0 is shown as a dash.
            return (
              <Etiqueta key={linha.indice ?? linha.rotulo} cor={cor}>
                {linha.rotulo} {linha.real}/{linha.previsto || '—'}
                {nota}
              </Etiqueta>
            )
          })}
        </ul>
      )}
      {posto.previstos?.some(({ escala }) => /12\s*x\s*36/i.test(escala)) && (
        <p className="text-xs text-slate-600">
          Equipe lotada em cada linha do contrato. No 12x36 a dupla se reveza: 1 por dia no posto — o dia a dia está na
          Agenda da Escala.
        </p>
      )}
      {!carregando && fora.length > 0 && (
        <>
          <h4 className="text-xs font-medium text-slate-900">
            Fora hoje ({fora.length}), já {fora.length > 1 ? 'descontados' : 'descontado'} acima
          </h4>
          <ul className="flex flex-wrap gap-1.5">
            {fora.map(({ lotacao, motivo, ate }) => (
              <Etiqueta key={lotacao.id} cor="violeta">
                {lotacao.funcionarioNome || 'Colaborador'} · {motivo.toLowerCase()} · {textoDaVolta(ate, hoje)}
              </Etiqueta>
            ))}
          </ul>
        </>
      )}
      {aRepartir && <JanelaDeQuemFica {...aRepartir} posto={posto} aoFechar={() => setARepartir(null)} />}
    </section>
  )
}
