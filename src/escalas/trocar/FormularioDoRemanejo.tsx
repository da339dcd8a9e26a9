/*
 * Shows the form that sends a person to another post for a stretch of days, and records it. Each
 * render builds a single order from the fields, the chosen post and the person's data, and the
 * field errors, the validation and the verdict all judge that same object. The order exists even
 * while incomplete, so missing fields are pointed out on click instead of keeping the button
 * disabled. Submitting checks the fields first, then the remaining blocks, and only then writes.
 */
import { onde } from '@nuvem/cliente/banco'
import { recusarSe } from '@nuvem/comum/erros'
import { useState } from 'react'
import { postoAtivo, postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { ehFreelancer } from '@/cadastro/vinculo'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { diasAusentes } from '../conferir/ausencias'
import { CaixaDoVeredicto } from '../conferir/CaixaDoVeredicto'
import { daPessoa } from '../conferir/historicoDaEscala'
import { useVeredictoLiberado } from '../conferir/useLiberacoesValendo'
import { veredictoVazio } from '../conferir/veredicto'
import type { Remanejo } from '../tipos'
import { usePostosVisiveis } from '../usePostosVisiveis'
import { gravarRemanejo, REMANEJOS } from './gravarRemanejo'
import { leiDoRemanejo } from './leiDoRemanejo'
import { PeDoFormulario, type PropsDoFormulario } from './PeDoFormulario'
import {
  avisoDePlantoesPublicados,
  errosDoRemanejo,
  type PedidoDeRemanejo,
  quantosPlantoes,
  TETO_DO_REMANEJO_DIAS,
  type ValidacaoDoRemanejo,
  validarRemanejo,
} from './remanejo'
import { MOTIVOS_DO_REMANEJO } from './rotulos'
import { useDadosDaPessoa } from './useDadosDaPessoa'
import { useLancamento } from './useLancamento'

const DUAS_COLUNAS = 'grid grid-cols-2 gap-3'

/**
 * Renders nothing when there are no duties either to take or to leave out. Days left out are
 * listed one by one with their reason, so the count for the destination is not mistaken for the
 * whole period.
 */
const DiasDoRemanejo = ({ dias, fora, voltaEm }: ValidacaoDoRemanejo) =>
  dias.length + fora.length > 0 && (
    <Aviso gravidade="info">
      <strong>{quantosPlantoes(dias)}</strong> no destino{dias.length > 0 && `: ${dias.map(diaEMes).join(', ')}`}. Volta
      em {diaEMes(voltaEm)}.
      {fora.map(({ data, porque }) => (
        <span key={data} className="block">
          {diaEMes(data)} fica de fora: {porque}.
        </span>
      ))}
    </Aviso>
  )

/**
 * The fallbacks use `||`, so an empty name gets the generic wording just as a missing one does.
 */
const remanejoLancado = (pedido: PedidoDeRemanejo, { dias, voltaEm }: ValidacaoDoRemanejo, origem?: string): string =>
  `Remanejo lançado: ${pedido.escala.funcionarioNome || 'a pessoa'} vai para ${pedido.paraPostoNome || 'outro posto'} em ${quantosPlantoes(dias)}, de ${diaEMes(pedido.deISO)} a ${diaEMes(pedido.ateISO)}, e volta a ${origem || 'o posto de origem'} em ${diaEMes(voltaEm)}.`

export function FormularioDoRemanejo({ lotacao, dia, aoConcluir, aoCancelar }: PropsDoFormulario) {
  const { ator } = useAuth()
  const hojeISO = hoje()
  // The initializer runs once, on mount: a later change of `dia` or `lotacao` does not reset what
  // was typed. The start is the later of the opened day and today, so a past day opened in the
  // agenda becomes today.
  const [form, setForm] = useState(() => {
    const deISO = dia > hojeISO ? dia : hojeISO
    const horas = { entrada: lotacao.horaEntrada ?? '', saida: lotacao.horaSaida ?? '' }
    // Six days are added because both ends count: starting on the 10th, the last day is the 16th,
    // seven days in all.
    return { paraPostoId: '', deISO, ateISO: somarDias(deISO, 6), ...horas, funcao: '', motivo: '', motivoTexto: '' }
  })
  const mudar = (campos: Partial<typeof form>) => setForm(atual => ({ ...atual, ...campos }))
  const { salvando, erro, lancar } = useLancamento('o remanejo', aoConcluir)
  const { data: postos } = usePostosVisiveis()
  const { data: clientes } = useCollection('clientes')
  const { funcionarioId } = lotacao
  // The window follows the dates in the form, so changing either one changes what is asked for,
  // and `lido` below holds back the verdict while that loads.
  const dados = useDadosDaPessoa(funcionarioId, [form.deISO, form.ateISO])
  // Remanejos that ended before today are left out of the query: they cannot overlap a period that
  // starts today or later.
  const outros = useCollection<Remanejo>(REMANEJOS, daPessoa(funcionarioId), onde('ateISO', '>=', hojeISO))
  const { ficha } = dados

  const nomeDoPosto = (id: string) => postos.find(posto => posto.id === id)?.nome
  const nomeDoCliente = (id?: string) => clientes.find(cliente => cliente.id === id)?.nome
  // The name stored in the assignment covers the case where the post is not among the visible ones
  // or is still loading.
  const origem = nomeDoPosto(lotacao.postoId) ?? lotacao.postoNome
  const destino = postos.find(({ id }) => id === form.paraPostoId)
  // Joins the functions planned at the destination with the person's own job title, without
  // repeats or blanks. Planned A, A and B with title B gives A and B.
  const funcoes = [...new Set([...(destino?.previstos ?? []).map(linha => linha.funcao), ficha?.cargo ?? ''])].filter(
    Boolean,
  )
  // The chosen function holds only while the list has it; otherwise the job title is used, and
  // failing that, blank. Changing the destination can therefore drop a choice without the form
  // state being touched.
  const funcao = [form.funcao, ficha?.cargo ?? ''].find(uma => funcoes.includes(uma)) ?? ''
  // Prefers the assignment just read over the one received as a prop, which serves until the read
  // arrives.
  const escala = dados.escalas.find(({ id }) => id === lotacao.id) ?? lotacao
  // Derived fields come after the spread so that the adjusted `funcao` replaces the one stored in
  // the form. `foraDoQuadro` looks at the last day, so someone who is no longer active by then
  // counts as out, as does a person with no staff record. Either source can mark the person as a
  // freelancer.
  const pedido: PedidoDeRemanejo = {
    ...form,
    escala: { ...escala, funcionarioNome: ficha?.nome ?? escala.funcionarioNome },
    paraPostoNome: destino?.nome ?? null,
    destinoAtivo: postoAtivo(destino),
    horario: `${form.entrada}–${form.saida}`,
    funcao,
    hojeISO,
    ehFreelancer: ehFreelancer(ficha) || ehFreelancer(escala),
    foraDoQuadro: !ficha || !estaAtivaEm(ficha, form.ateISO),
    outros: outros.data,
    turnosDaPessoa: dados.turnos,
    ausentes: diasAusentes(funcionarioId, dados.ferias, dados.ocorrencias),
    expedientes: dados.expedientes,
  }
  const validacao = validarRemanejo(pedido)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoRemanejo(pedido))
  const erroDeLeitura = dados.erro ?? outros.erro
  const lido = !dados.carregando && !outros.carregando && !erroDeLeitura
  const podeExcluir = !!ator && temPapel(ator, 'Admin', 'Operacional') && atorPode(ator, 'excluir')
  // Any text here also disables the submit button, so published duties at the origin must be dealt
  // with first. `podeExcluir` is passed along so the notice can take into account what this user
  // may do.
  const publicados = avisoDePlantoesPublicados(validacao.origemPublicadas, podeExcluir, origem)
  // With no destination chosen, the fallback to an empty object leaves these fields undefined
  // instead of failing.
  const { id: postoId, nome: postoNome, clienteId } = destino ?? {}
  const contexto = { postoId, postoNome, clienteId, clienteNome: nomeDoCliente(clienteId) }
  // The hook runs on every render, but it gets an empty verdict until the reads finish and a
  // destination exists, so no rule is judged on partial data.
  const veredicto = useVeredictoLiberado(
    lido && destino ? leiDoRemanejo(pedido, validacao.dias, dados, nomeDoPosto) : veredictoVazio(),
    contexto,
  )

  // The button does not look at the verdict, so blocks are enforced here: `recusarSe` receives the
  // first validation block or, failing that, the first one in the verdict. It must stay ahead of
  // the write, so that an error thrown there leaves nothing recorded.
  async function gravar(): Promise<string> {
    recusarSe(validacao.impede[0] ?? veredicto.bloqueios[0])
    await gravarRemanejo(pedido, validacao, origem)
    return remanejoLancado(pedido, validacao, origem)
  }

  // On click, `lancar` runs only if `cobrarErros` returns a falsy value. The `horario` error
  // covers both times but appears under the entry field, and `erros.pessoa`, which belongs to no
  // field, goes to the foot. Moving the first day does not move the last one; it only changes the
  // minimum of its picker.
  return (
    <div className="flex min-w-0 flex-col gap-3">
      <h3 className="text-sm font-semibold text-slate-900">{`Remanejo de ${pedido.escala.funcionarioNome || 'posto'}`}</h3>
      <CampoForm label="Posto de destino" required error={erros.paraPostoId}>
        <Selecao
          value={form.paraPostoId}
          aoEscolher={paraPostoId => mudar({ paraPostoId })}
          vazio="Escolha…"
          opcoes={postosAtivos(postos)
            .filter(({ id }) => id !== lotacao.postoId)
            .map(({ id, nome, clienteId }) => ({
              id,
              nome: [nome, nomeDoCliente(clienteId)].filter(Boolean).join(' — '),
            }))}
        />
      </CampoForm>
      <div className={DUAS_COLUNAS}>
        <CampoForm label="Primeiro dia" required error={erros.deISO}>
          <CampoData value={form.deISO} min={hojeISO} aoMudar={deISO => mudar({ deISO })} />
        </CampoForm>
        <CampoForm label="Último dia" required error={erros.ateISO} hint={`Até ${TETO_DO_REMANEJO_DIAS} dias.`}>
          <CampoData value={form.ateISO} min={form.deISO} aoMudar={ateISO => mudar({ ateISO })} />
        </CampoForm>
        <CampoForm label="Entrada" required error={erros.horario}>
          <CampoHora value={form.entrada} aoMudar={entrada => mudar({ entrada })} />
        </CampoForm>
        <CampoForm label="Saída" required>
          <CampoHora value={form.saida} aoMudar={saida => mudar({ saida })} />
        </CampoForm>
      </div>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(12rem,1fr))] gap-3">
        <CampoForm label="Função no destino" required error={erros.funcao}>
          <Selecao value={funcao} aoEscolher={funcao => mudar({ funcao })} opcoes={funcoes} />
        </CampoForm>
        <CampoForm label="Motivo do remanejo" required error={erros.motivo}>
          <Selecao
            value={form.motivo}
            ordenar={false}
            aoEscolher={motivo => mudar({ motivo })}
            vazio="Escolha…"
            opcoes={MOTIVOS_DO_REMANEJO}
          />
        </CampoForm>
      </div>
      {form.motivo === 'outro' && (
        <CampoForm label="Qual é o motivo" required error={erros.motivoTexto}>
          <CampoTexto value={form.motivoTexto} maxLength={300} aoMudar={motivoTexto => mudar({ motivoTexto })} />
        </CampoForm>
      )}
      {lido && !salvando && (
        <>
          <DiasDoRemanejo {...validacao} />
          {publicados && <Aviso gravidade="impede">{publicados}</Aviso>}
          <CaixaDoVeredicto veredicto={veredicto} contexto={contexto} />
        </>
      )}
      <PeDoFormulario
        rotulo="Lançar o remanejo"
        erro={erro || erros.pessoa || (erroDeLeitura && mensagemDeErro(erroDeLeitura, 'conferir a escala da pessoa'))}
        gravando={salvando}
        disabled={!lido || !!publicados}
        aoCancelar={aoCancelar}
        aoClicar={() => cobrarErros() || lancar(gravar)}
      />
    </div>
  )
}
