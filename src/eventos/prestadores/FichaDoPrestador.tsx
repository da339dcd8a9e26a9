import { onde } from '@nuvem/cliente/banco'
import { FileDown } from 'lucide-react'
import { useState } from 'react'
import { hoje as diaDeHoje, horaDoInstante } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { type SituacaoDoPagamento, situacaoDoPagamentoDaPresenca } from '@/noites/pagamentoDaPresenca'
import { BotaoCopiarLink } from '@/ponto/aparelhos/BotaoCopiarLink'
import { useAuth } from '@/sessao/contexto'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { camposEmFalta } from '../ajustes/cadastroExigido'
import { HistoricoDePortaDaPessoa } from '../historico/JanelaDaPorta'
import { CaixaDoLinkDeAtualizacao } from '../links/CaixaDoLinkDeAtualizacao'
import { conjuntoDe, type LinksDosEventos } from '../links/conjuntoDeLinks'
import { enderecoDoLink } from '../links/enderecos'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { extratoDoMesDoPrestador } from '../noite/contasDoPrestador'
import { useEventosConfig } from '../noite/useEventosConfig'
import { usePodeVerValores } from '../noite/useEventosValores'
import { JanelaDoRecibo } from '../recibo/JanelaDoRecibo'
import { JanelaDosDadosFiscais } from '../recibo/JanelaDosDadosFiscais'
import { useReciboDoPrestador } from '../recibo/useReciboDoPrestador'
import type { Evento, Prestador, RespostaExtra } from '../tipos'
import { abrirDemonstrativo } from './papelDoDemonstrativo'
import { ROTULOS_DO_PIX } from './pixDoPrestador'
import { useAlternarAutorizador } from './useAlternarAutorizador'

const TOM: Record<SituacaoDoPagamento, Tom> = { pago: 'ok', em_remessa: 'info', retido: 'grave', pendente: 'neutro' }

const emTexto = (resposta: RespostaExtra | undefined): string => {
  if (typeof resposta === 'boolean') return resposta ? 'Sim' : 'Não'
  return Array.isArray(resposta) ? resposta.join(', ') : String(resposta ?? '')
}

function LinkParaCompletar() {
  const { ator } = useAuth()
  const { data, loading } = useDoc('config', 'eventos_links')
  const { atual } = conjuntoDe(data as LinksDosEventos | null, 'atualizacao')
  if (loading) return null
  if (!atual)
    return <p className="mt-2">Não há um link de atualização no ar: crie um em "Links públicos de cadastro".</p>
  return (
    <p className="mt-2">
      <BotaoCopiarLink
        link={enderecoDoLink('atualizacao', ator?.orgId ?? '', atual)}
        deQue="atualização"
        rotulo="Copiar o link de atualização"
      />
    </p>
  )
}

interface Props {
  prestador: Prestador
  temRosto: boolean
  aoEditar: (() => void) | null
  aoFechar: () => void
}

function linhasDaFicha(p: Prestador, temRosto: boolean): [string, string | null | undefined | false][] {
  const provisorio = p.provisorio ? ' · cadastro provisório (falta a central completar)' : ''
  const tipo = p.pixTipo ? ROTULOS_DO_PIX[p.pixTipo] : 'tipo não informado'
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
  const veValores = usePodeVerValores()
  const identidade = useIdentidadeVisual()
  const notify = useToast()
  const { alternarAutorizador, alternando } = useAlternarAutorizador()
  const [recibo, setRecibo] = useState(false)
  const [fiscais, setFiscais] = useState(false)
  const { naFicha } = useReciboDoPrestador()
  const hoje = diaDeHoje()
  const [mes, setMes] = useState(hoje.slice(0, 7))
  const { data: presencas, ...dasPresencas } = useCollection(
    'eventos_presencas',
    onde('prestadorId', '==', prestador.id),
  )
  const { data: doMes, ...dosEventos } = useCollection(
    'eventos',
    onde('data', '>=', `${mes}-01`),
    onde('data', '<=', `${mes}-31`),
  )
  const leitura = estadoDasLeituras(dasPresencas, dosEventos)
  const { data: historico } = useCollection('prestadores_historico', onde('prestadorId', '==', prestador.id))
  const extrato = extratoDoMesDoPrestador(prestador.id, mes, doMes as Evento[], presencas, hoje)
  const faltas = camposEmFalta({ ...prestador, temBiometria: temRosto }, cfg)
  const extras = (cfg.camposCadastro ?? []).map(c => [c.rotulo, emTexto(prestador.camposExtras?.[c.id])] as const)

  return (
    <Janela
      open
      size="lg"
      title={prestador.nome}
      subtitulo={prestador.funcoes?.join(' · ')}
      onClose={aoFechar}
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
          <Aviso>
            <p className="font-medium">
              Cadastro incompleto — {faltas.length === 1 ? 'falta 1 dado' : `faltam ${faltas.length} dados`}
            </p>
            <p className="my-1 flex flex-wrap gap-1.5">
              {faltas.map(({ id, rotulo, porLei }) => (
                <Selo key={id} tom={porLei ? 'grave' : 'atencao'}>
                  {rotulo}
                  {porLei && ' (lei)'}
                </Selo>
              ))}
            </p>
            <p>
              Dá para preencher aqui na edição, ou mandar o <b>link de atualização</b> para a própria pessoa completar —
              ela confirma pelo rosto e não precisa de você.
            </p>
            <LinkParaCompletar />
          </Aviso>
        ) : (
          pronto && !erro && <Aviso gravidade="certo">cadastro completo</Aviso>
        )}
        <CaixaDoLinkDeAtualizacao prestadorId={prestador.id} nome={prestador.nome} />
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
            onChange={liga => void alternarAutorizador(prestador, liga)}
            detalhe={
              prestador.autorizadorConcedidoPor
                ? `Concedido por ${prestador.autorizadorConcedidoPor}, ${dataHoraBr(prestador.autorizadorConcedidoEm)}.`
                : 'Com o próprio rosto, deixa entrar alguém de fora da escala.'
            }
          >
            Autoriza substituições na porta
          </LinhaDeMarcar>
        )}
        <BlocoDaJanela titulo="📄 Demonstrativo mensal de diárias">
          <p className="text-slate-600">
            O mês inteiro dia a dia: quando trabalhou, quando faltou, horários e valores — pronto para imprimir ou
            salvar em PDF.
          </p>
          <div className="mt-2 flex flex-wrap items-center gap-3" data-sem-aviso>
            <CampoMes setas valor={mes} aoMudar={setMes} />
            {!leitura.carregando && !leitura.erro && (
              <p className="tabular-nums">
                {extrato.trabalhadas} diária(s)
                {extrato.faltas > 0 && <span className="text-red-700"> · {extrato.faltas} falta(s)</span>}
                {veValores && extrato.trabalhadas > 0 && ` · ${dinheiro(extrato.totalCentavos)}`}
                {extrato.taxaMes !== null && ` · ${Math.round(extrato.taxaMes)}% presença`}
              </p>
            )}
            <Botao
              variante="secundario"
              icone={<FileDown aria-hidden size={16} />}
              disabled={leitura.carregando || !!leitura.erro}
              onClick={() => {
                const problema = abrirDemonstrativo({ prestador, extrato, veValores, identidade })
                if (problema) notify(problema, 'error')
              }}
            >
              Exportar PDF do mês
            </Botao>
          </div>
        </BlocoDaJanela>
        {leitura.erro && <ErroComTentar mensagem={leitura.erro} />}
        <BlocoDaJanela titulo={leitura.carregando || leitura.erro ? 'Presenças' : `Presenças (${presencas.length})`}>
          <ul className="max-h-80 divide-y divide-slate-100 overflow-y-auto">
            {presencas
              .toSorted((a, b) => (a.data < b.data ? 1 : -1))
              .map(p => {
                const situacao = situacaoDoPagamentoDaPresenca(p)
                return (
                  <li key={p.id} className="flex items-center gap-3 py-1.5">
                    <span className="min-w-0 flex-1">
                      <span className="block font-medium text-slate-900">
                        {p.localNome} {p.foraDaEscala && <Selo tom="atencao">extra</Selo>}
                      </span>
                      <span className="block text-slate-600 tabular-nums">
                        {diaBr(p.data)} · {p.funcao} · {horaDoInstante(p.entradaEm)}
                        {p.saidaEm ? `–${horaDoInstante(p.saidaEm)}` : ' (sem saída)'}
                      </span>
                    </span>
                    <Selo tom={TOM[situacao]}>{situacao === 'em_remessa' ? 'no banco' : situacao}</Selo>
                    {veValores && <span className="tabular-nums">{dinheiro(p.diariaCentavos)}</span>}
                  </li>
                )
              })}
          </ul>
        </BlocoDaJanela>
        <HistoricoDePortaDaPessoa
          prestadorId={prestador.id}
          presencas={presencas}
          lidas={!dasPresencas.loading && !dasPresencas.error}
        />
        {historico.length > 0 && (
          <BlocoDaJanela titulo="O que mudou no cadastro">
            <ul className="flex flex-col gap-2">
              {historico
                .toSorted((a, b) => (a.em < b.em ? 1 : -1))
                .map(({ id, em, por, mudancas }) => (
                  <li key={id}>
                    <span className="text-slate-600">
                      {dataHoraBr(em)}, {por}
                    </span>
                    <ul className="pl-4">
                      {mudancas.map(({ campo, de, para }) => (
                        <li key={campo}>
                          {campo}: {de} → {para}
                        </li>
                      ))}
                    </ul>
                  </li>
                ))}
            </ul>
          </BlocoDaJanela>
        )}
      </div>
    </Janela>
  )
}
