/*
 * Lets the user pick a payer and join several of their open invoices into one charge with a single
 * due date. Issued invoices are narrowed to those that may be joined and grouped by payer and
 * company; picking a group marks its invoices, and the marks feed the checks, the total and the
 * request. Creation happens in acaoDaCobrancaAgrupada, and the new id goes back through aoCriar.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { JanelaDeAcaoDaFatura } from '../../receber/JanelaDeAcaoDaFatura'
import { useCadastrosDaCobranca } from '../useCadastrosDaCobranca'
import { acaoDaCobrancaAgrupada } from './acoes'
import {
  motivoParaNaoJuntar,
  pagadorPelosCadastros,
  recusaDaSelecao,
  saldoNaCobranca,
  vencimentoDaCobranca,
} from './juntar'
import { LIMITE_DE_FATURAS_DA_COBRANCA } from './tipos'

export function JuntarFaturas({ aoCriar, aoFechar }: { aoCriar: (id: string) => void; aoFechar: () => void }) {
  const { clientes, nomeDoCliente, nomeDaEmpresa, hoje, ...cadastros } = useCadastrosDaCobranca()
  const faturas = useCollection('faturas', onde('status', '==', 'Emitida'))
  const doContrato = useCollection('contratos')
  const [{ data: emitidas }, { data: contratos }] = [faturas, doContrato]
  // Joins the three readings into one state, so the form waits for contracts and client records
  // too: without them pagadorDe could not settle who pays.
  const leitura = estadoDasLeituras(faturas, doContrato, cadastros)
  // The key holds payer and company because a charge does not mix companies. A payer c1 with two
  // invoices in e1 and one in e2 yields just the group c1|e1, since a group needs at least two.
  // Sorting by due date comes before grouping so that each group lists its earliest invoices
  // first.
  const porPagador = useMemo(() => {
    const pagadorDe = pagadorPelosCadastros(contratos, clientes)
    const aptas = emitidas.filter(fatura => !motivoParaNaoJuntar(fatura))
    aptas.sort((a, b) => compararTexto(a.dataVencimento, b.dataVencimento))
    return new Map(
      [...agruparPor(aptas, fatura => `${pagadorDe(fatura)}|${fatura.empresaId}`)].filter(
        ([, dele]) => dele.length > 1,
      ),
    )
  }, [emitidas, contratos, clientes])
  const [pagador, setPagador] = useState('')
  const [vencimento, setVencimento] = useState('')
  const marcadas = useMarcados()
  // Derived on each render rather than stored, so an invoice that stops being eligible leaves the
  // selection even if its mark remains. An unknown or empty payer gives an empty list.
  const dele = porPagador.get(pagador) ?? []
  const escolhidas = dele.filter(({ id }) => marcadas.ids.has(id))

  // Replaces the earlier marks, so none carries over from another payer. Just the first ones up to
  // the limit are marked, which by the sort are those due soonest; the rest stay visible and
  // unmarked.
  function escolher(chave: string) {
    setPagador(chave)
    marcadas.definir((porPagador.get(chave) ?? []).slice(0, LIMITE_DE_FATURAS_DA_COBRANCA).map(({ id }) => id))
  }

  const faturaIds = escolhidas.map(({ id }) => id)
  // The same refusal of the selection goes under the payer field while none is chosen, and under
  // the invoices afterwards. The due date is judged once the selection is accepted, so one problem
  // does not produce two messages. A string from vencimentoDaCobranca is the refusal to show.
  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    const selecao = recusaDaSelecao(faturaIds, escolhidas)
    const vence = vencimentoDaCobranca(escolhidas, vencimento, hoje)
    return {
      pagador: !pagador && selecao,
      faturas: !!pagador && selecao,
      vencimento: !selecao && typeof vence === 'string' && vence,
    }
  })

  // Stops with the errors on screen before anything is requested. The date goes as typed, even
  // blank, in which case the invoices' common date applies. A failed request throws before
  // aoCriar, so the parent does not open a charge that was not created.
  async function fazer() {
    if (cobrarErros()) return
    const { id, numero } = await acaoDaCobrancaAgrupada({ acao: 'criar', vencimento, faturaIds })
    aoCriar(id)
    return `Cobrança ${numero} criada com ${escolhidas.length} faturas.`
  }

  // The option id is the group key, so the payer is recovered from the part before the bar and the
  // company from the group's first invoice, which all its invoices share. Line balances and the
  // total use the typed due date, so changing it recalculates both.
  return (
    <JanelaDeAcaoDaFatura
      title="Juntar faturas numa cobrança"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Juntar', oQueSeFazia: 'juntar as faturas', fazer }}
    >
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        <CampoForm
          label="Quem paga"
          required
          error={erros.pagador}
          hint={
            porPagador.size
              ? 'Só aparece quem tem duas ou mais faturas em aberto da mesma empresa.'
              : 'Ninguém tem duas faturas em aberto da mesma empresa.'
          }
        >
          <SelecaoComBusca
            ordenar
            quebrar
            value={pagador}
            aoEscolher={escolher}
            vazio="Escolha…"
            opcoes={[...porPagador].map(([chave, faturas]) => ({
              id: chave,
              nome: `${nomeDoCliente(chave.split('|')[0]!)} · ${nomeDaEmpresa(faturas[0]!.empresaId!)}`,
            }))}
          />
        </CampoForm>
        {dele.length > 0 && (
          <GrupoForm label="Faturas" error={erros.faturas}>
            {dele.map(fatura => (
              <LinhaDeMarcar
                key={fatura.id}
                {...marcadas.marca(fatura.id)}
                detalhe={`Vence em ${diaBr(fatura.dataVencimento) || '—'} · ${fatura.descricao ?? ''}`}
              >
                Fatura {fatura.numero} · {formatarCentavos(saldoNaCobranca(fatura, vencimento, hoje))}
              </LinhaDeMarcar>
            ))}
          </GrupoForm>
        )}
        <CampoForm
          label="Vencimento da cobrança"
          error={erros.vencimento}
          hint="Em branco, vale o das faturas, se for o mesmo em todas."
        >
          <CampoData value={vencimento} min={hoje} aoMudar={setVencimento} />
        </CampoForm>
        <p className="font-semibold text-slate-900">
          Total: {formatarCentavos(somaDe(escolhidas, fatura => saldoNaCobranca(fatura, vencimento, hoje)))}
        </p>
      </AguardarLeitura>
    </JanelaDeAcaoDaFatura>
  )
}
