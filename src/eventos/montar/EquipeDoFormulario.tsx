/*
 * Edits the team within the event form: picks a role, adds people who can fill it, removes them,
 * and points out pay that differs from the opening's. The team lives in the parent: each change
 * hands a whole new list to `aoMudar`, and only the chosen role is kept here. Openings decide the
 * roles offered and whether there is still room.
 */
import { useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { compararTexto } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoRemover, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { cabeNaVaga, diariaDaVaga, vagaDaFuncao } from '../escalar/lugarNaEquipe'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { valor } from '../noite/valores'
import { serveNaFuncao } from '../prestadores/funcoesDaFicha'
import type { Escalado, Vaga } from '../tipos'
import { diariasForaDaVaga, vagasParaGravar } from './formularioDoEvento'

interface Props {
  vagas: readonly Vaga[]
  escalados: readonly Escalado[]
  prestadores: readonly Prestador[]
  veValores: boolean
  aoMudar: (escalados: Escalado[]) => void
}

/**
 * Limits only the lines shown; the warning's count and the button cover all of them.
 */
const DIFERENTES_A_VISTA = 6

export function EquipeDoFormulario({ vagas, escalados, prestadores, veValores, aoMudar }: Props) {
  const notify = useToast()
  const abertas = vagasParaGravar(vagas)
  // Two openings for the same role give one option, and an opening with no role yet gives none.
  const funcoes = [...new Set(abertas.map(v => v.funcao))].filter(Boolean)
  const [escolhida, setFuncao] = useState('')
  // The choice may vanish when the openings are edited. If "Garçom" was chosen and only "Copa" is
  // left, "Copa" is used; with no roles at all it is an empty string.
  const funcao = funcoes.includes(escolhida) ? escolhida : (funcoes[0] ?? '')
  const naEscala = new Set(escalados.map(e => e.prestadorId))
  // Someone already on the team isn't offered again in any role, so `prestadorId` can serve as the
  // key of the list and of the removal. The sort acts on the filtered copy and leaves the prop as
  // it was.
  const podemVir = prestadores
    .filter(p => p.status === 'Ativo' && !naEscala.has(p.id) && serveNaFuncao(p, funcao))
    .sort((a, b) => compararTexto(a.nome, b.nome))
  const cabe = cabeNaVaga(abertas, escalados, funcao)
  // Those who can't see values get no comparison, and so neither the warning nor the button.
  const diferentes = veValores ? diariasForaDaVaga(vagas, escalados) : []

  function escalar(id: string) {
    const pessoa = prestadores.find(p => p.id === id)
    if (!pessoa) return
    // The picker stays available when the role is full, so the refusal has to happen here, with
    // the reason.
    if (!cabe.pode) return notify(cabe.motivo, 'error')
    // The pay is copied at this moment. Changing the opening later doesn't touch who is already on
    // the team, which is how the differences listed below can arise.
    const diariaCentavos = diariaDaVaga(vagaDaFuncao(vagas, funcao), pessoa)
    const nova: Escalado = {
      prestadorId: id,
      nome: pessoa.nome,
      funcao,
      diariaCentavos,
      confirmacao: 'pendente',
      convidadoEm: null,
      respondidoEm: null,
    }
    aoMudar([...escalados, nova])
  }
  // Only those who differ get the opening's pay; the others keep theirs. With 15,000 on the team
  // and 17,335 in the opening, the person goes to 17,335. `??` lets an opening's pay of zero
  // through, where `||` would keep the old value.
  const usarAsDasVagas = () => {
    const novas = new Map(diferentes.map(d => [d.escalado.prestadorId, d.daVaga]))
    aoMudar(escalados.map(e => ({ ...e, diariaCentavos: novas.get(e.prestadorId) ?? valor(e.diariaCentavos) })))
  }

  // The picker's key joins the role and the team's size, so it is mounted afresh after each
  // addition or removal and doesn't hold on to the person just chosen.
  return (
    <div className="flex flex-col gap-3">
      {!funcoes.length && <NotaDoFormulario>Monte as vagas para escalar a equipe.</NotaDoFormulario>}
      {funcoes.length > 0 && (
        <div className="grid gap-3 sm:grid-cols-2" data-sem-aviso>
          <CampoForm label="Escalar como">
            <Selecao value={funcao} opcoes={funcoes} aoEscolher={setFuncao} />
          </CampoForm>
          <CampoForm label="Quem" hint={cabe.pode ? `${podemVir.length} pessoa(s) com esta função` : cabe.motivo}>
            <SeletorPessoa
              key={`${funcao} ${escalados.length}`}
              valor=""
              opcoes={podemVir.map(p => ({ id: p.id, nome: p.nome, detalhe: p.telefone }))}
              aoMudar={escalar}
              rotulo="Pôr na equipe"
              semNinguem="Ninguém para escolher."
            />
          </CampoForm>
        </div>
      )}
      <ul className="divide-y divide-slate-100">
        {escalados.map(({ prestadorId, nome, funcao: dela, diariaCentavos, confirmacao }) => (
          <li key={prestadorId} className="flex flex-wrap items-center gap-x-3 py-1 text-sm">
            <span className="min-w-0 flex-1 font-medium text-slate-900">{nome}</span>
            <span className="text-slate-600 tabular-nums">
              {dela}
              {veValores && ` · ${dinheiro(diariaCentavos)}`}
              {confirmacao && confirmacao !== 'pendente' && ` · ${confirmacao}`}
            </span>
            <BotaoRemover
              aria-label={`Remover da equipe: ${nome}`}
              onClick={() => aoMudar(escalados.filter(e => e.prestadorId !== prestadorId))}
            />
          </li>
        ))}
      </ul>
      {diferentes.length > 0 && (
        <div className="rounded-md border border-amber-200 bg-amber-50 p-3 text-sm text-amber-950">
          <AvisoEmLinha>⚠ {diferentes.length} pessoa(s) com diária diferente da vaga</AvisoEmLinha>
          <ul className="my-1 pl-5 tabular-nums">
            {diferentes.slice(0, DIFERENTES_A_VISTA).map(({ escalado, daVaga }) => (
              <li key={escalado.prestadorId}>
                {escalado.nome}: escala {dinheiro(escalado.diariaCentavos)} · vaga {dinheiro(daVaga)}
              </li>
            ))}
          </ul>
          <p>É o valor da ESCALA que vai para o check-in e para o pagamento.</p>
          <Botao variante="escritorio" className="mt-2" onClick={usarAsDasVagas}>
            Usar o valor da vaga para todos
          </Botao>
        </div>
      )}
    </div>
  )
}
