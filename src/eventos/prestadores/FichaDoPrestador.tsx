/*
 * Opens one provider's full record as a read-only window: missing data, update link, registration
 * fields, monthly statement, presences and history. The person's presences are read once and feed
 * the receipt, the statement, the list and the door history; the events are read only for the
 * chosen month. That month is state held here, so changing it in the statement renews the event
 * query and the extract together. Editing is left to the parent through `aoEditar`, while receipt
 * and fiscal data open as windows of their own.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { camposEmFalta, respostaEmTexto } from '../ajustes/cadastroExigido'
import { HistoricoDePortaDaPessoa } from '../historico/JanelaDaPorta'
import { CaixaDoLinkDeAtualizacao } from '../links/CaixaDoLinkDeAtualizacao'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { extratoDoMesDoPrestador } from '../noite/contasDoPrestador'
import { useEventosConfig } from '../noite/useEventosConfig'
import { JanelaDoRecibo } from '../recibo/JanelaDoRecibo'
import { JanelaDosDadosFiscais } from '../recibo/JanelaDosDadosFiscais'
import { useReciboDoPrestador } from '../recibo/useReciboDoPrestador'
import type { Evento } from '../tipos'
import { CadastroIncompleto, RostoQueFalta } from './CadastroIncompleto'
import { DemonstrativoDoMes } from './DemonstrativoDoMes'
import { MudancasDoCadastro } from './MudancasDoCadastro'
import { PresencasDoPrestador } from './PresencasDoPrestador'
import { ROTULOS_DO_PIX } from './pixDoPrestador'
import { useAlternarAutorizador } from './useAlternarAutorizador'

interface Props {
  prestador: Prestador
  temRosto: boolean
  /**
   * Null means the viewer may not edit here: the edit button and the substitution switch
   * disappear, and the missing-data notices are told the record is not editable.
   */
  aoEditar: (() => void) | null
  aoFechar: () => void
}

/**
 * Returns label and value pairs in display order. Any falsy value is allowed, because the drawing
 * code turns it into a dash; that is how undefined, null, an empty string and false all look alike
 * on screen.
 */
function linhasDaFicha(p: Prestador, temRosto: boolean): [string, string | null | undefined | false][] {
  const provisorio = p.provisorio ? ' · cadastro provisório (falta a central completar)' : ''
  const tipo = p.pixTipo ? ROTULOS_DO_PIX[p.pixTipo] : 'tipo não informado'
  // A daily rate of 0 becomes false through `!!` and shows as a dash, not as an amount of zero.
  // The PIX key carries its type in brackets, and without a key the type is not shown either. A
  // record with no status reads as "Ativo".
  return [
    ['Nome completo', p.nome],
    ['CPF', p.cpf],
    ['Telefone', p.telefone],
    ['E-mail', p.email],
    ['Endereço', p.endereco],
    ['Funções', p.funcoes?.join(', ')],
    ['CNV (número)', p.cnvNumero],
    ['CNV (validade)', diaBr(p.cnvValidade)],
    ['Reciclagem (vencimento)', diaBr(p.reciclagemValidade)],
    ['Diária padrão', !!p.diariaPadraoCentavos && dinheiro(p.diariaPadraoCentavos)],
    ['Chave PIX', p.pixChave && `${p.pixChave} (${tipo})`],
    ['Biometria facial', temRosto ? 'Cadastrada — faz check-in pelo rosto' : 'Sem rosto cadastrado'],
    ['Situação', `${p.status ?? 'Ativo'}${provisorio}`],
    ['Origem do cadastro', p.origemCadastro === 'link' ? 'Link público (auto-cadastro)' : 'Cadastrado pela equipe'],
    ['Aceite dos dados (LGPD)', p.consentimentoEm && dataHoraBr(p.consentimentoEm)],
  ]
}

export function FichaDoPrestador({ prestador, temRosto, aoEditar, aoFechar }: Props) {
  const { cfg, pronto, erro } = useEventosConfig()
  // Governs the receipt and fiscal buttons in the footer and the amounts in the presence list. The
  // daily rate and the PIX key in the registration fields do not depend on it.
  const veValores = usePodeVerValores()
  const { alternarAutorizador, alternando } = useAlternarAutorizador()
  // Each window is mounted only while its flag is true, so closing it discards whatever state it
  // held.
  const [recibo, setRecibo] = useState(false)
  const [fiscais, setFiscais] = useState(false)
  const { naFicha } = useReciboDoPrestador()
  const hoje = diaDeHoje()
  // The first seven characters of the day give the month: 2025-03-14 becomes 2025-03.
  const [mes, setMes] = useState(hoje.slice(0, 7))
  // Not limited to the month: the receipt, the count in the heading and the door history need
  // every presence of the person. The extract receives the month separately.
  const { data: presencas, ...dasPresencas } = useCollection(
    'eventos_presencas',
    onde('prestadorId', '==', prestador.id),
  )
  // Dates are compared as text, so day 31 serves as the upper end of any month: 2025-02-31 does
  // not exist, but it still sorts after 2025-02-28 and before 2025-03-01.
  const { data: doMes, ...dosEventos } = useCollection(
    'eventos',
    onde('data', '>=', `${mes}-01`),
    onde('data', '<=', `${mes}-31`),
  )
  // Joins both readings, because the extract crosses events with presences and is not complete
  // until the two have arrived.
  const leitura = estadoDasLeituras(dasPresencas, dosEventos)
  const extrato = extratoDoMesDoPrestador(prestador.id, mes, doMes as Evento[], presencas, hoje)
  // The face is not a field of the provider, so it is added as `temBiometria` before the check. An
  // empty result alone does not prove the record complete: the "cadastro completo" notice also
  // waits for the settings to be loaded without error, since they define what is required.
  const faltas = camposEmFalta({ ...prestador, temBiometria: temRosto }, cfg)
  // Starts from the fields in the settings, not from the saved answers. A question added later
  // therefore appears with a dash, and an answer whose field has left the settings is not shown.
  const extras = (cfg.camposCadastro ?? []).map(
    c => [c.rotulo, respostaEmTexto(c, prestador.camposExtras?.[c.id])] as const,
  )

  return (
    <Janela
      open
      size="lg"
      title={prestador.nome}
      subtitulo={prestador.funcoes?.join(' · ')}
      aoFechar={aoFechar}
      footer={
        <>
          {veValores && presencas.length > 0 && (
            <Botao variante="secundario" onClick={() => setRecibo(true)}>
              Emitir recibo
            </Botao>
          )}
          {veValores && naFicha && (
            <Botao variante="secundario" onClick={() => setFiscais(true)}>
              Dados para o recibo
            </Botao>
          )}
          {aoEditar && <Botao onClick={aoEditar}>Editar cadastro</Botao>}
        </>
      }
    >
      {recibo && <JanelaDoRecibo prestador={prestador} presencas={presencas} aoFechar={() => setRecibo(false)} />}
      {fiscais && <JanelaDosDadosFiscais prestador={prestador} aoFechar={() => setFiscais(false)} />}
      <div className="flex flex-col gap-5 text-sm">
        {faltas.length ? (
          <CadastroIncompleto prestador={prestador} faltas={faltas} temRosto={temRosto} editavel={!!aoEditar} />
        ) : (
          pronto && !erro && <Aviso gravidade="certo">cadastro completo</Aviso>
        )}
        {/* Onde o rosto não é obrigatório, ninguém entra sem ele nos links que se lhe mandam. */}
        {!faltas.length && !temRosto && (
          <Aviso>
            <RostoQueFalta prestador={prestador} editavel={!!aoEditar} />
          </Aviso>
        )}
        <CaixaDoLinkDeAtualizacao prestadorId={prestador.id} nome={prestador.nome} temRosto={temRosto} />
        <BlocoDaJanela titulo="Cadastro completo (somente leitura)">
          <dl className="grid gap-x-6 gap-y-2 sm:grid-cols-2">
            {[
              ...linhasDaFicha(prestador, temRosto),
              ...(prestador.motivoBloqueio ? [['Motivo do bloqueio', prestador.motivoBloqueio] as const] : []),
              ...(prestador.observacoes ? [['Observações', prestador.observacoes] as const] : []),
              ...extras,
            ].map(([rotulo, valor]) => (
              <div key={rotulo} className="min-w-0">
                <dt className="text-xs text-slate-600">{rotulo}</dt>
                <dd className="break-words text-slate-900">{valor || '—'}</dd>
              </div>
            ))}
          </dl>
          <p className="mt-2 text-xs text-slate-600">Para alterar qualquer campo, use "Editar cadastro".</p>
        </BlocoDaJanela>
        {aoEditar && (
          <LinhaDeMarcar
            checked={!!prestador.podeAutorizarSubstituicao}
            disabled={alternando}
            aoMudar={liga => void alternarAutorizador(prestador, liga)}
            detalhe={
              prestador.autorizadorConcedidoPor
                ? `Concedido por ${prestador.autorizadorConcedidoPor}, ${dataHoraBr(prestador.autorizadorConcedidoEm)}.`
                : 'Com o próprio rosto, deixa entrar alguém de fora da escala.'
            }
          >
            Autoriza substituições na porta
          </LinhaDeMarcar>
        )}
        <DemonstrativoDoMes prestador={prestador} extrato={extrato} leitura={leitura} mes={mes} mudarMes={setMes} />
        {leitura.erro && <ErroComTentar mensagem={leitura.erro} />}
        <BlocoDaJanela titulo={leitura.carregando || leitura.erro ? 'Presenças' : `Presenças (${presencas.length})`}>
          <PresencasDoPrestador presencas={presencas} veValores={veValores} />
        </BlocoDaJanela>
        <HistoricoDePortaDaPessoa
          prestadorId={prestador.id}
          presencas={presencas}
          lidas={!dasPresencas.carregando && !dasPresencas.erro}
        />
        <MudancasDoCadastro prestadorId={prestador.id} />
      </div>
    </Janela>
  )
}
