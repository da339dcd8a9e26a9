/*
 * Pays the differences of an already closed month in a supplementary payroll, from a dialog that
 * asks for a payment day and a reason. The day drives the rest: it picks the month whose other
 * payments are read, and with those each person is turned into a candidate, with or without a line
 * to pay. The lines fill the table, the totals and the request, while the candidates also feed the
 * warnings about what stays out. Checking and saving share one request, and the dialog reports
 * true to its opener only after a successful save.
 */
import { useMemo, useState } from 'react'
import { ehDiaIso, proximaCompetencia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { DataTable } from '@/data/ui/listas/DataTable'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { FolhaFechada } from '../folhaFechada'
import { opcaoDaComplementarLigada } from '../parametros/mesJaPago'
import type { Acerto } from './acertos'
import { COLUNAS_DA_COMPLEMENTAR } from './colunasDaComplementar'
import {
  avisosDaComplementarNoEsocial,
  COMPLEMENTAR_DESLIGADA,
  errosDaComplementar,
  somaDasLinhas,
} from './folhaComplementar'
import { gravarFolhaComplementar } from './gravarComplementar'
import {
  type CandidataDaComplementar,
  type EscolhaDoAfastamento,
  linhaComplementarDaPessoa,
} from './linhaComplementarDaPessoa'
import { ehAFavor } from './linhaDaComplementar'
import type { PessoaComDiferencas } from './tipos'
import { usePagamentos } from './usePagamentos'

interface Props {
  contexto: ContextoDaFolha
  fechada: FolhaFechada
  pessoas: readonly PessoaComDiferencas[]
  acertos: ReadonlyMap<string, Acerto[]>
  escolha: EscolhaDoAfastamento
  /**
   * Receives true only after the payroll was saved; closing the window by hand passes false.
   */
  aoFechar: (gravou: boolean) => void
}

/**
 * Serves both as filter and as text: null means the person gets no warning. The order of the
 * checks matters, because the case of someone who left with nothing in their favour must win over
 * the candidate's own reason.
 */
function ressalva({ d, motivo }: CandidataDaComplementar): string | null {
  if (d.saiuEm && !d.propostas.some(ehAFavor)) return 'Só há desconto, e já nenhuma folha o leva: combine-o com ela.'
  if (motivo) return motivo
  // With no proposals at all, every is true, so nobody is warned about a discount that does not
  // exist. One credit and one discount together go on to the texts below.
  if (d.propostas.every(ehAFavor)) return null
  // For someone who left no later payroll can take the discount, so it has to be agreed with them;
  // for the others it waits for the next one.
  return d.saiuEm
    ? 'O desconto fica de fora, e já nenhuma folha o leva: combine-o com ela.'
    : 'O desconto fica de fora: continua no painel, para a folha seguinte.'
}

export function JanelaDaComplementar({ contexto, fechada, pessoas, acertos, escolha, aoFechar }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando: salvando } = useGravacao({
    frase: falha =>
      `A complementar não foi gravada: ${motivoDoErro(falha)}. Se a chave foi desligada ou o mês reaberto, a regra recusa — confira em Parâmetros DP.`,
  })
  // The earliest day offered: for a closed 2024-03 it is 2024-04-01.
  const primeiroDia = `${proximaCompetencia(fechada.competencia)}-01`
  // ISO days compare correctly as text. With that 2024-04-01, opening on 2024-04-10 proposes the
  // 10th, and opening on 2024-03-28 proposes the 1st. It is only the starting value; later changes
  // come from the field.
  const [pagamentoEm, setPagamentoEm] = useState(contexto.hoje > primeiroDia ? contexto.hoje : primeiroDia)
  const [motivo, setMotivo] = useState('')
  // Goes up by one after each failed save, so usePagamentos is then called with a new value.
  const [tentativa, setTentativa] = useState(0)
  const temDia = ehDiaIso(pagamentoEm)
  // While the field does not hold a valid day, the month of the first allowed day is used, so the
  // hook gets a real month: 2024-04-10 becomes 2024-04.
  const { pagamentos, erro } = usePagamentos(
    (temDia ? pagamentoEm : primeiroDia).slice(0, 7),
    contexto.fechadas,
    tentativa,
  )
  const opcao = opcaoDaComplementarLigada(contexto.config.folhaComplementar)
  // Until the payments are there no candidate is worked out, so the table stays empty and the
  // button disabled. A new payment day redoes everyone.
  const candidatas = useMemo(() => {
    const preparo = pagamentos && { ...escolha, contexto, fechada, pagamentoEm, acertos, pagamentos }
    return preparo ? pessoas.map(d => linhaComplementarDaPessoa(d, preparo)) : []
  }, [pessoas, escolha, contexto, fechada, pagamentoEm, acertos, pagamentos])
  // Candidates without a line drop out of the table, the totals and the save, but remain in
  // candidatas so that their warning still shows.
  const linhas = candidatas.flatMap(({ linha }) => linha ?? [])
  const liquido = formatarCentavos(somaDasLinhas(linhas, 'liquidoCentavos'))

  // The same values are checked and then saved, so the two cannot drift apart.
  const pedido = { pagamentoEm, motivo, linhas }
  // The 1 is not the number the payroll gets: that one comes back from gravarFolhaComplementar,
  // after this check has passed.
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    errosDaComplementar({ ...pedido, opcao, fechamento: fechada, numero: 1, quem: ator, agora: agoraEmISO() }),
  )

  // The text returned is for gravar to use on success; a failure here is worded by the frase given
  // to useGravacao.
  async function gravarAComplementar() {
    const { comAfastamento } = escolha
    const numero = await gravarFolhaComplementar({ ...pedido, fechamentoId: fechada.id, comAfastamento })
    return `Folha complementar nº ${numero} gravada: ${linhas.length} pessoa(s), ${liquido} líquido, pago em ${diaBr(pagamentoEm)}.`
  }
  async function salvar() {
    // Form errors stop here, before anything is written.
    if (cobrarErros()) return
    // On failure the window stays open with the day and reason already typed.
    if (await gravar(gravarAComplementar)) aoFechar(true)
    else setTentativa(tentativa + 1)
  }

  return (
    <Janela
      open
      size="lg"
      title={`Folha complementar de ${mesBr(fechada.competencia)}`}
      aoFechar={() => aoFechar(false)}
      principal={{
        rotulo: 'Gravar a complementar',
        gravando: salvando,
        disabled: !opcao || !linhas.length,
        aoClicar: salvar,
      }}
    >
      <div className="grid grid-cols-1 gap-4">
        {!opcao && <Aviso gravidade="impede">{COMPLEMENTAR_DESLIGADA}</Aviso>}
        {!!erro && (
          <Aviso gravidade="impede">Não consegui ler os outros pagamentos do mês ({motivoDoErro(erro)}).</Aviso>
        )}
        <div className="grid gap-4 sm:grid-cols-[11rem_1fr]">
          <CampoForm label="Dia do pagamento" required error={erros.pagamentoEm}>
            <CampoData value={pagamentoEm} min={primeiroDia} aoMudar={setPagamentoEm} />
          </CampoForm>
          <CampoForm label="Motivo" required error={erros.motivo} hint="Fica na trilha e no contracheque.">
            <CampoTexto value={motivo} maxLength={500} aoMudar={setMotivo} />
          </CampoForm>
        </div>
        <DataTable
          columns={COLUNAS_DA_COMPLEMENTAR}
          data={linhas}
          getRowId={({ funcionarioId }) => funcionarioId}
          emptyMessage={pagamentos || erro ? 'Ninguém com valor a pagar.' : 'Calculando…'}
        />
        <p className="text-right text-sm text-slate-600 tabular-nums">
          Custo de {formatarCentavos(somaDasLinhas(linhas, 'custoCentavos'))} ·{' '}
          <strong className="text-slate-900">{liquido} líquido</strong>
        </p>
        <ListaDeAvisos aVista={3}>
          {candidatas.filter(ressalva).map(candidata => (
            <Aviso key={candidata.d.funcionarioId}>
              {candidata.d.funcionarioNome}: {ressalva(candidata)}
            </Aviso>
          ))}
        </ListaDeAvisos>
        {opcao && temDia && (
          <Aviso gravidade="info">
            {avisosDaComplementarNoEsocial(opcao, fechada.competencia, pagamentoEm).join(' ')}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
