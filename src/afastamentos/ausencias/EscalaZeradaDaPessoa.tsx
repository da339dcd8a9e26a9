/*
 * Lists the periods in which a person's schedule is zeroed and lets those with the right add or
 * change them. Periodos reads the person's postings and stored periods, merges them into one list
 * and shares a single action object with the form and the rows, so busy state and error message
 * are common to them. A single aberto state says what is open, which keeps two forms from being
 * open at once. The tab needs a saved record, since both reads filter by its id.
 */
import { onde } from '@nuvem/cliente/banco'
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { compararTexto, primeiroNome } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { errosDoPeriodo } from '@/escalas/jornada/escalaZerada'
import { CamposDoPeriodo, PERIODO_EM_BRANCO, pedidoDoFormulario } from '@/escalas/zerar/CamposDoPeriodo'
import { podeZerarEscalas } from '@/escalas/zerar/direitos'
import { type PessoaAZerar, periodosDaPessoa, planoDeZerar } from '@/escalas/zerar/planoDeZerar'
import { type AcoesDaAba, useAcaoDaEscalaZerada } from '@/escalas/zerar/useAcaoDaEscalaZerada'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { podeVerEscalasZeradas } from '@/sessao/permissoes/direitos'
import { type FormularioDoLancamento, PeriodoDaPessoa } from './PeriodoDaPessoa'

/**
 * The busy state and errors live in acoes, owned by the parent, so a failure here appears in the
 * parent's notice above the list. Only the form fields are local and they are lost when it closes.
 */
function NovoPeriodo({ pessoa, acoes, aoFechar }: { pessoa: PessoaAZerar; acoes: AcoesDaAba; aoFechar: () => void }) {
  const [form, mudar] = useState(PERIODO_EM_BRANCO)
  const pedido = pedidoDoFormulario(form)
  // The check receives a function, not a result; it validates the request built from the current
  // form against today's date.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoPeriodo(pedido, hoje()))

  // Runs in three stages: field errors stop it first, then the plan is tried locally, and only
  // then is the request sent. The form closes only if the action reports success, so a failure
  // keeps what was typed.
  async function zerar() {
    if (cobrarErros()) return
    const loteId = novoId()
    // The plan is computed here only to find out whether it would be refused; what gets sent is
    // the request, not the plan. The batch id is used in both.
    const { erro, pulados } = planoDeZerar([pessoa], { ...pedido, id: loteId }, { agoraISO: agoraEmISO() }, hoje())
    // With a single person in the list, the first skipped entry is enough to explain a refusal. A
    // general error takes precedence over it.
    if (erro || pulados[0]) return acoes.setErro(erro ?? `Não dá para zerar: ${pulados[0]?.texto}.`)
    const aviso = `Escala de ${primeiroNome(pessoa.nome)} zerada. Ela sai da agenda e do quadro do posto, não leva falta e não entra na compra de vale.`
    if (await acoes.executar({ acao: 'zerar', loteId, funcionarioIds: [pessoa.funcionarioId], pedido }, aviso))
      aoFechar()
  }

  return (
    <div className="flex max-w-xl flex-col gap-3.5">
      <CamposDoPeriodo form={form} erros={erros} mudar={mudar} />
      <div className="flex gap-2">
        <Botao disabled={acoes.ocupado} onClick={zerar}>
          {acoes.ocupado ? 'Gravando…' : 'Zerar a escala'}
        </Botao>
        <Botao variante="secundario" disabled={acoes.ocupado} onClick={aoFechar}>
          Voltar
        </Botao>
      </div>
    </div>
  )
}

/**
 * Either the form for a new period, one form of one listed period, or nothing.
 */
type Aberto = 'novo' | { periodoId: string; formulario: FormularioDoLancamento } | null

function Periodos({ ficha }: { ficha: Funcionario }) {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const dela = onde('funcionarioId', '==', ficha.id)
  const lotacoes = useCollection('escalas', dela)
  const leOsGuardados = podeVerEscalasZeradas(role, permissoes, isSuperAdmin)
  // Hooks must be called on every render, so the read is not skipped for those without the right;
  // the collection is swapped for semColecao instead.
  const guardados = useCollection(leOsGuardados ? 'escalas_zeradas' : semColecao, dela)
  const acoes = useAcaoDaEscalaZerada()
  const [aberto, setAberto] = useState<Aberto>(null)
  // Every opening or closing clears the shared error, otherwise a failure from one form would
  // remain displayed over the next.
  const abrir = (novo: Aberto) => {
    acoes.setErro('')
    setAberto(novo)
  }

  const pode = podeZerarEscalas(ator)
  const lendo = lotacoes.carregando || guardados.carregando
  // The first failure is shown, but the list still renders whatever periods were obtained. The
  // "none" note waits for both reads to succeed, so a failed read is not presented as an empty
  // history.
  const falha = lotacoes.erro ?? guardados.erro
  // Cancelled periods are kept only for those who may read the stored ones. Swapping a and b in
  // the comparison puts the latest start first.
  const periodos = periodosDaPessoa(lotacoes.data, guardados.data)
    .filter(({ canceladoEm }) => leOsGuardados || !canceladoEm)
    .sort((a, b) => compararTexto(b.inicio, a.inicio))
  // The plan receives the postings and stored periods as read, not the merged and filtered list
  // shown on screen.
  const pessoa: PessoaAZerar = {
    funcionarioId: ficha.id,
    nome: ficha.nome,
    ficha,
    lotacoes: lotacoes.data,
    periodos: guardados.data,
    afastaSemLotacao: true,
  }

  return (
    <SecaoDoFormulario
      id="escala-zerada"
      titulo="Escala zerada"
      descricao="Nos dias de escala zerada a pessoa não leva falta nem recebe vale, salvo o que a convenção ou o contrato garantem no afastamento. A jornada fica guardada para a volta."
      acoes={pode && !lendo && aberto !== 'novo' && <Botao onClick={() => abrir('novo')}>Zerar a escala</Botao>}
    >
      {aberto === 'novo' && <NovoPeriodo pessoa={pessoa} acoes={acoes} aoFechar={() => abrir(null)} />}
      {acoes.erro && (
        <Aviso gravidade="impede" papel="alert">
          {acoes.erro}
        </Aviso>
      )}
      {falha && <Aviso>{mensagemDeErro(falha, 'ler os períodos')}</Aviso>}
      {lendo && <Esqueleto linhas={1} altura="h-12" />}
      {!lendo && !falha && periodos.length === 0 && aberto !== 'novo' && (
        <NotaDoFormulario>
          Nenhum período lançado.{!pode && ' Zerar a escala é do DP (Admin, RH ou Financeiro).'}
        </NotaDoFormulario>
      )}
      {!lendo && periodos.length > 0 && (
        <ul className="divide-y divide-slate-200 border-t border-slate-200">
          {periodos.map(periodo => (
            <PeriodoDaPessoa
              key={periodo.id}
              periodo={periodo}
              acoes={pode && 'trilha' in periodo ? acoes : null}
              aberto={aberto !== 'novo' && aberto?.periodoId === periodo.id ? aberto.formulario : null}
              abrir={formulario => abrir(formulario && { periodoId: periodo.id, formulario })}
            />
          ))}
        </ul>
      )}
    </SecaoDoFormulario>
  )
}

export const EscalaZeradaDaPessoa = ({ ficha: { guardada } }: PropsDaAba) => (
  <SecaoDaPagina>
    {guardada ? (
      <Periodos ficha={guardada} />
    ) : (
      <NotaDoFormulario>Cadastre a pessoa primeiro: só se zera a escala de quem já tem uma.</NotaDoFormulario>
    )}
  </SecaoDaPagina>
)
