/*
 * Creates one launch for one person and previews its effect on net pay. On each render the form
 * becomes an entry, the entry is turned into a body for the chosen person, and that body is
 * simulated against the month's payroll. Saving builds the body again with the real reason, sends
 * it through pedidoDoCorpo and closes the window if it succeeds.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useId, useMemo, useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { entradaDoFormulario, FORMULARIO_EM_BRANCO } from '../formulario'
import { gravarLancamentos, pedidoDoCorpo } from '../gravarLancamentos'
import { lancamentoDaLinha } from '../lancamentoDaLinha'
import { simularLancamento } from '../mesDeLancar'
import { resumoDoLancamento, textoDoLancado } from '../textos'
import { useGravacaoDoLancamento } from '../useGravacaoDoLancamento'
import type { MesDeLancar } from '../useMesDeLancar'
import { CamposDoLancamento } from './CamposDoLancamento'

interface Props {
  mes: MesDeLancar
  /**
   * Preselects the person; it is read on mount, and the selector can change it afterwards.
   */
  pessoaId?: string
  aoFechar: () => void
}

export function JanelaDeLancar({ mes, pessoaId: daJanela = '', aoFechar }: Props) {
  const { pessoas, contexto, folha } = mes
  const notify = useToast()
  const idDoCampo = useId()
  const { gravando, lancar: gravar } = useGravacaoDoLancamento()
  const [pessoaId, setPessoaId] = useState(daJanela)
  // Edits must replace this object, not alter it: the blank form is a shared constant, and a new
  // object is what renews the id below.
  const [form, mudar] = useState(FORMULARIO_EM_BRANCO)
  // Tentar de novo sem mudar nada repete o id: se a resposta é que se perdeu, o servidor não lança duas vezes.
  const { id } = useMemo(() => ({ id: novoId(), form, pessoaId }), [form, pessoaId])

  const pessoa = pessoas.find(({ id }) => id === pessoaId)
  // Rubrics belong to the person's company, so changing the person changes the types on offer.
  // paradas are the ones kept out, listed at the bottom with their reason.
  const { opcoes, paradas } = mes.rubricas.daEmpresa(pessoa?.empresaId)
  const rubricas = opcoes.map(opcao => ({ opcao, empresaId: pessoa?.empresaId ?? '' }))
  const entrada = entradaDoFormulario(form, rubricas)
  // Os avisos não esperam pelo motivo.
  const ensaio =
    pessoa && !gravando ? lancamentoDaLinha(pessoa, { ...entrada, descricao: 'ensaio' }, contexto).corpo : null
  // Without a valid rehearsal there is no simulation, so an incomplete form shows no net pay; the
  // preview also goes away while saving.
  const simulado = ensaio && simularLancamento(ensaio, folha)

  async function lancar() {
    if (!pessoa) return notify('Escolha a pessoa.', 'error')
    const { corpo, erro } = lancamentoDaLinha(pessoa, entrada, contexto)
    if (!corpo) return notify(erro, 'error')
    // After a failure, pressing again with the form untouched sends the same id; any edit sends a
    // new one. With a single request there is one group, so no progress callback is needed.
    if (await gravar(() => gravarLancamentos([pedidoDoCorpo(id, corpo)]), textoDoLancado(corpo))) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title="Novo lançamento"
      subtitulo={`Folha de ${mesBr(contexto.competencia)}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Lançar', gravando, aoClicar: lancar }}
    >
      <GradeDoFormulario>
        <CampoForm label="Pessoa" className={CAMPO_INTEIRO}>
          <SeletorPessoa id={idDoCampo} opcoes={pessoas} valor={pessoaId} aoMudar={setPessoaId} />
        </CampoForm>
        <CamposDoLancamento form={form} mudar={mudar} competencia={contexto.competencia} rubricas={rubricas} />
      </GradeDoFormulario>
      <div className="mt-4 flex flex-col gap-2 empty:hidden">
        {ensaio && simulado && (
          <NotaDoFormulario>
            {resumoDoLancamento(ensaio)}. O líquido vai de {formatarCentavos(simulado.liquidoAntes)} para{' '}
            <b className="whitespace-nowrap">{formatarCentavos(simulado.liquidoDepois)}</b>.
          </NotaDoFormulario>
        )}
        {simulado?.avisos.map(aviso => (
          <Aviso key={aviso}>{aviso}</Aviso>
        ))}
        {mes.rubricas.erro && <Aviso>{mes.rubricas.erro}</Aviso>}
        {paradas.map(({ rotulo, motivo }) => (
          <p key={rotulo} className="text-xs text-slate-600">
            Fora da lista: {rotulo} — {motivo}
          </p>
        ))}
      </div>
    </Janela>
  )
}
