/*
 * Two windows that correct many employee records at once: one approves proposed routes, the other
 * assigns a benefit profile. Both rest on useCorrecao, which keeps who is selected, saves the
 * records and closes the window at the end. Each window supplies only the patch for a record and
 * the wording of the result. Costs are worked out with the tariffs of the month in view, and the
 * change takes effect from that month.
 */
import { useState } from 'react'
import type { Funcionario, TrechoDeVt } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { nomeDoPerfil, perfisAtivos, perfisNaCompetencia, trocarPerfilDaPessoa } from '../../perfis/perfis'
import type { UnidadeDoVale } from '../../tipos'
import { custoDiaDaRota } from '../../transporte/cobrancas'
import { aprovarProposta } from '../../transporte/ficha/rotaDoVale'
import { normalizarValeTransporte, registrosDe } from '../../transporte/valeTransporte'
import type { MesEmCompra } from '../propostas'
import { tarifasDaPessoa } from './useRoteirizacao'

export interface PropsDaCorrecao {
  /** As que ainda têm a pendência. */
  fichas: readonly Funcionario[]
  /**
   * Supplies the competencia from which the correction counts, as well as the base and what the
   * tariffs need.
   */
  mes: MesEmCompra
  aoFechar: () => void
}

/**
 * Shows an amount with its unit: 1250 centavos reads "R$ 12,50/dia". Any unit other than 'mes',
 * including none, reads as per day, and an undefined amount becomes zero.
 */
const comUnidade = (centavos = 0, unidade?: UnidadeDoVale) =>
  `R$ ${decimalDosCentavos(centavos).replace('.', ',')}/${unidade === 'mes' ? 'mês' : 'dia'}`

/** Uma ficha de cada vez, até a primeira que falha. A correção vale do mês que se vê em diante: os de antes já se compraram. */
function useCorrecao({ fichas, mes, aoFechar }: PropsDaCorrecao) {
  // Keeps the people taken out, not those chosen. It starts empty, so everyone begins checked, and
  // a record that arrives later is checked too.
  const tiradas = useMarcados()
  const { gravar: contando, gravando: salvando } = useGravacao({ frase: erro => (erro as Error).message })
  // First day of the month in view: competencia 2025-03 gives 2025-03-01.
  const valeDesde = `${mes.competencia}-01`
  const marcadas = fichas.filter(({ id }) => !tiradas.ids.has(id))
  // patchDe gives the fields to change in one record, sucesso the final message and parcial the
  // start of the failure message. Records are saved in sequence, so when the third fails the first
  // two remain saved and the message begins "Aprovei 2:". That count is how the user learns where
  // it stopped.
  async function gravar(patchDe: (ficha: Funcionario) => object, sucesso: (feitas: number) => string, parcial: string) {
    let feitas = 0
    const todas = await contando(async () => {
      for (const ficha of marcadas) {
        // valeDesde comes after the spread, so it prevails over a field of the same name in the
        // patch. The original error goes along as cause.
        await gravarEdicao('funcionarios', ficha.id, ficha, { ...patchDe(ficha), valeDesde }).catch(erro => {
          throw new Error(`${parcial} ${feitas}: ${motivoDoErro(erro)}.`, { cause: erro })
        })
        // Counted only after the save resolves, so the number never includes the record that
        // failed.
        feitas++
      }
      return sucesso(feitas)
    })
    // Closes only when contando returns the success text; otherwise the window stays open with the
    // selection in place.
    if (todas) aoFechar()
  }
  // Props for one checkbox, locked while saving. The state is stored the other way round, hence
  // the negation both in checked and in aoMudar.
  const marca = (id: string) => ({
    checked: !tiradas.ids.has(id),
    disabled: salvando,
    aoMudar: (marcada: boolean) => tiradas.marca(id).aoMudar(!marcada),
  })
  return { quantas: marcadas.length, salvando, gravar, marca }
}

/**
 * Compares each person's current route with the proposed one and approves those left checked. The
 * records must have valeTransporte, since both functions below read it without a check.
 */
export function AprovarRotas(props: PropsDaCorrecao) {
  const { fichas, mes, aoFechar } = props
  const { profile } = useAuth()
  const { quantas, salvando, gravar, marca } = useCorrecao(props)
  // Daily cost of a set of legs under the person's tariffs for this month. Using it for both
  // routes makes the comparison depend on the legs alone.
  const custo = (ficha: Funcionario, trechos?: TrechoDeVt[]) =>
    custoDiaDaRota(registrosDe(trechos), ...tarifasDaPessoa(ficha, mes))

  function aprovada(ficha: Funcionario) {
    const vale = ficha.valeTransporte!
    // The cost is calculated at the moment of approval, with the same function that fills the
    // comparison, so the value saved follows what the window shows.
    const valorDiaCentavos = custo(ficha, vale.rotaProposta?.trechos)
    // Record of who approved, when and at what daily cost, marked as done in bulk. Without a
    // profile name, 'DP' is used.
    const quem = { em: agoraEmISO(), porNome: profile?.nome || 'DP', valorDiaCentavos, emMassa: true }
    return { valeTransporte: normalizarValeTransporte(aprovarProposta(vale, quem)) }
  }

  // The new route turns amber only when it costs more: 900 against 1080 centavos is amber, while
  // an equal or lower cost is green.
  function comparacao(ficha: Funcionario) {
    const { trechos, rotaResumo, rotaProposta } = ficha.valeTransporte!
    const atual = custo(ficha, trechos)
    const nova = custo(ficha, rotaProposta?.trechos)
    return (
      <>
        <span className="block">
          Hoje: {rotaResumo || '—'} · {comUnidade(atual)}
        </span>
        <span className={nova > atual ? 'text-amber-800' : 'text-emerald-700'}>
          Nova: {rotaProposta?.resumo} · {comUnidade(nova)}
        </span>
      </>
    )
  }

  return (
    <Janela
      open
      size="lg"
      title="Aprovar as rotas novas"
      aoFechar={aoFechar}
      principal={{
        rotulo: `Aprovar ${quantas}`,
        fazendo: 'Aprovando…',
        gravando: salvando,
        disabled: !quantas,
        aoClicar: () => gravar(aprovada, feitas => `${feitas} rota(s) aprovada(s).`, 'Aprovei'),
      }}
    >
      <div className="flex flex-col gap-3">
        <NotaDoFormulario>
          Cada rota nova foi traçada pelo sistema (endereço mudou ou roteirização em massa). Confira o custo do dia
          antes de aprovar — vale a tabela de tarifas do DP. A nova conta de {mesBr(mes.competencia)} em diante.
        </NotaDoFormulario>
        {fichas.map(ficha => (
          <LinhaDeMarcar
            key={ficha.id}
            aria-label={`Aprovar a rota de ${ficha.nome}`}
            detalhe={comparacao(ficha)}
            {...marca(ficha.id)}
          >
            {ficha.nome}
          </LinhaDeMarcar>
        ))}
      </div>
    </Janela>
  )
}

/**
 * Assigns one active profile to everyone left checked. The button stays disabled until a profile
 * is found and at least one person remains, and the perfil! in the success message relies on that.
 */
export function AplicarPerfil(props: PropsDaCorrecao) {
  const { fichas, mes, aoFechar } = props
  const { ator } = useAuth()
  const { quantas, salvando, gravar, marca } = useCorrecao(props)
  const [perfilId, setPerfilId] = useState('')
  // The full list is kept beside the active one to tell two empty cases apart: every profile
  // archived, or none registered. Each gets its own instruction.
  const todos = perfisNaCompetencia(mes.base.config.perfis)
  const ativos = perfisAtivos(todos)
  // Looked up among the active ones, so the initial '' matches nothing, and a profile that is
  // archived meanwhile stops counting as chosen.
  const perfil = ativos.find(({ id }) => id === perfilId)
  // The patch records that the change came from a batch, who made it and the month it starts, the
  // same month used for valeDesde.
  const aplicar = () =>
    gravar(
      ficha => trocarPerfilDaPessoa(ficha, perfilId, { origem: 'lote', por: ator?.uid, aPartirDe: mes.competencia }),
      feitas => `Perfil "${nomeDoPerfil(perfil!)}" aplicado a ${feitas} pessoa(s).`,
      'Apliquei a',
    )
  return (
    <Janela
      open
      size="lg"
      title="Aplicar um perfil de benefício"
      aoFechar={aoFechar}
      principal={{
        rotulo: `Aplicar a ${quantas}`,
        fazendo: 'Aplicando…',
        gravando: salvando,
        disabled: !perfil || !quantas,
        aoClicar: aplicar,
      }}
    >
      <div className="flex flex-col gap-3">
        <NotaDoFormulario>
          Estas pessoas não têm convenção resolvida nem perfil: o valor do dia sai zero. O perfil é o RECUO — o certo é
          a convenção (cargo ligado à categoria e posto com município). Os valores do perfil ficam em Parâmetros DP →
          Benefícios. Conta de {mesBr(mes.competencia)} em diante.
        </NotaDoFormulario>
        {ativos.length ? (
          <Selecao
            ordenar
            aria-label="Perfil"
            value={perfilId}
            aoEscolher={setPerfilId}
            vazio="— escolha o perfil —"
            opcoes={ativos.map(um => ({
              id: um.id,
              nome: `${nomeDoPerfil(um)} · VT ${comUnidade(um.vtValorDiaCentavos, um.vtUnidade)} · VR ${comUnidade(um.vrValorDiaCentavos, um.vrUnidade)}`,
            }))}
          />
        ) : (
          <NotaDoFormulario tom="atencao">
            {todos.length
              ? 'Todos os perfis estão arquivados. Desarquive um ou crie outro'
              : 'Não há perfil cadastrado. Crie'}{' '}
            em <LinkDeRota to="/app/beneficios?aba=beneficios">Parâmetros DP → Benefícios</LinkDeRota>.
          </NotaDoFormulario>
        )}
        {fichas.map(({ id, nome }) => (
          <LinhaDeMarcar key={id} aria-label={`Aplicar a ${nome}`} {...marca(id)}>
            {nome}
          </LinhaDeMarcar>
        ))}
      </div>
    </Janela>
  )
}
