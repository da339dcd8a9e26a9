import { noServidor } from '@nuvem/cliente/funcoes'
import { Copy, Printer } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { setItem } from '@/data/gravacao/itens'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDoFaturamentoAssinado } from '@/noites/faturas/faturamentoAssinado'
import { useAuth } from '@/sessao/contexto'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import { linkDoTermo, mensagemDoLinkDaEmpresa, mensagemDoLinkDoTermo } from '../noite/mensagens'
import { useEventosConfig } from '../noite/useEventosConfig'
import type { AssinaturaDaCasa, AssinaturaDaEmpresaNoTermo, Evento } from '../tipos'
import { Assinada } from './Assinada'
import { CARGO_PADRAO_DO_EVENTO, dataHoraCurta, nomeCompleto } from './assinaturaDaEmpresa'
import { oQueLeuNo, type TermoDoEvento } from './dadosDoTermo'
import { entregarTexto } from './entregarTexto'
import { abrirTermoDoEvento } from './papelDoTermo'
import { RevisaoDoTermo } from './RevisaoDoTermo'

const acaoDoTermo = noServidor<typeof import('./servidor/acaoDoTermo.funcao')>('acaoDoTermo')
const faturarEventoAssinado =
  noServidor<typeof import('@/noites/faturas/servidor/faturarEventoAssinado.funcao')>('faturarEventoAssinado')

type Pedido = Parameters<typeof acaoDoTermo>[0]['pedido']

const detalhesDa = (evento: Evento, assinadoPor?: string) => [
  { rotulo: 'Local', valor: evento.localNome },
  ...(evento.data ? [{ rotulo: 'Data do evento', valor: diaBr(evento.data) }] : []),
  ...(assinadoPor ? [{ rotulo: 'Assinado por', valor: assinadoPor }] : []),
]

const pedirMotivo = (evento: Evento, nome: string, titulo: string, mensagem: string) =>
  pedirTexto({
    titulo,
    tom: 'perigo',
    mensagem,
    detalhes: detalhesDa(evento, nome),
    aviso: 'A assinatura antiga não é apagada: vira histórico no evento, junto com o motivo e o seu nome.',
    rotulo: 'Motivo da anulação',
    ajuda: 'Obrigatório — fica registrado no evento.',
    minimo: 5,
    confirmar: 'Anular a assinatura',
  })

type QuemDesenha = { ponta: 'casa' | 'empresa' | 'padrao'; nome: string; cargo: string; documento: string }

/** O termo de uma noite: conferir, mandar à casa, assinar pelas duas pontas e imprimir. */
export function JanelaDoTermo({ evento, aoFechar }: PropsDoGesto) {
  const { ator } = useAuth()
  const { cfg } = useEventosConfig()
  const notify = useToast()
  const [termo, setTermo] = useState<TermoDoEvento | null>(null)
  const [falha, setFalha] = useState('')
  const [form, setForm] = useState({ nome: '', cargo: '', documento: '' })
  const [desenho, setDesenho] = useState<QuemDesenha | null>(null)
  const { gravar, gravando } = useGravacao({ frase: mensagemDaRecusa })
  const eventoId = evento.id
  const orgId = ator?.orgId ?? ''
  const podeAgir = !!ator && atorPode(ator, 'editar')

  const carregar = useCallback(
    () =>
      acaoDoTermo({ eventoId, pedido: { acao: 'ler' } }).then(
        ({ termo: lido }) => setTermo(lido ?? null),
        erro => setFalha(mensagemDaRecusa(erro, 'abrir o termo')),
      ),
    [eventoId],
  )
  useEffect(() => {
    void carregar()
  }, [carregar])

  const agir = (pedido: Pedido, feito: string, oQueSeFazia: string) =>
    gravar(async () => {
      await acaoDoTermo({ eventoId, pedido })
      await carregar()
      return feito
    }, oQueSeFazia)

  const mandarACasa = () =>
    gravar(async () => {
      const { token = '' } = await acaoDoTermo({ eventoId, pedido: { acao: 'linkDaCasa' } })
      const { localNome, data } = evento
      const texto = mensagemDoLinkDoTermo({ localNome, data, orgId, eventoId, token })
      const como = await entregarTexto(texto, 'Termo de execução do serviço')
      return como === 'copiado' ? 'Link de assinatura copiado! Cole no WhatsApp do responsável da casa.' : ''
    }, 'gerar ou copiar o link')

  const mandarAEmpresa = () =>
    gravar(async () => {
      const { token = '', validoAte } = await acaoDoTermo({ eventoId, pedido: { acao: 'linkDaEmpresa' } })
      const { localNome, data } = evento
      const empresa = termo?.empresa ?? ''
      const texto = mensagemDoLinkDaEmpresa({
        empresa,
        localNome,
        data,
        orgId,
        eventoId,
        token,
        validadeTexto: dataHoraCurta(validoAte),
      })
      const como = await entregarTexto(texto, 'Assinar o termo pela empresa')
      return como === 'copiado' ? 'Link copiado! Cole no WhatsApp de quem vai assinar pela empresa.' : ''
    }, 'gerar o link')

  async function assinarComPadrao() {
    const padrao = cfg.assinaturaEmpresa
    if (!padrao?.rubricaDataUrl) return guardarPadrao()
    const sim = await pedirConfirmacao({
      titulo: 'Assinar o termo pela empresa?',
      tom: 'info',
      mensagem: 'A assinatura-padrão da empresa entra no termo, e a via da casa sai com os dois lados assinados.',
      detalhes: [
        ...detalhesDa(evento),
        { rotulo: 'Assina como', valor: [padrao.nome, padrao.cargo].filter(Boolean).join(' · ') },
      ],
      confirmar: 'Assinar o termo',
    })
    const feito = 'Termo assinado pela empresa ✔ — a via da casa sai com os dois lados.'
    if (sim) await agir({ acao: 'assinarComPadrao' }, feito, 'assinar pela empresa')
  }

  async function guardarPadrao() {
    const nome = await pedirTexto({
      titulo: 'Quem assina pela empresa',
      tom: 'info',
      mensagem:
        'Esta assinatura fica guardada como padrão: dos próximos termos em diante, assinar pela empresa é um clique.',
      rotulo: 'Nome de quem assina',
      inicial: ator?.nome ?? '',
      umaLinha: true,
      minimo: 2,
      confirmar: 'Continuar',
    })
    if (!nome?.trim()) return
    const cargo = await pedirTexto({
      titulo: 'Cargo de quem assina',
      tom: 'info',
      detalhes: [{ rotulo: 'Assina pela empresa', valor: nome.trim() }],
      rotulo: 'Cargo (opcional)',
      ajuda: 'Sai embaixo do nome, no termo. Pode deixar em branco.',
      inicial: 'Diretor de operações',
      umaLinha: true,
      confirmar: 'Guardar a assinatura',
      cancelar: 'Sem cargo',
    })
    setDesenho({ ponta: 'padrao', nome: nome.trim(), cargo: cargo?.trim() ?? '', documento: '' })
  }

  async function aoDesenhar({ ponta, nome, cargo, documento }: QuemDesenha, rubrica: string) {
    if (ponta === 'padrao') {
      const assinaturaEmpresa = {
        nome,
        ...(cargo && { cargo }),
        rubricaDataUrl: rubrica,
        atualizadaEm: agoraEmISO(),
        atualizadaPor: ator?.nome ?? '',
      }
      const feito = await gravar(async () => {
        await setItem('config', 'eventos', { assinaturaEmpresa })
        await acaoDoTermo({ eventoId, pedido: { acao: 'assinarComPadrao' } })
        await carregar()
        return `Termo de ${evento.localNome} assinado pela empresa ✔`
      }, 'guardar a assinatura')
      if (feito) setDesenho(null)
      return
    }
    const pedido: Pedido =
      ponta === 'casa'
        ? { acao: 'assinarPelaCasa', nome, cargo, documento, rubrica, visto: termo ? oQueLeuNo(termo) : undefined }
        : { acao: 'assinarPelaEmpresa', nome, cargo, rubrica }
    const feito =
      ponta === 'casa'
        ? 'Termo assinado pelo responsável do local — pode imprimir as 2 vias.'
        : 'Termo assinado pela empresa.'
    const assinou = await agir(pedido, feito, 'registrar a assinatura')
    if (!assinou) return carregar()
    setDesenho(null)
    if (ponta === 'casa') await faturar()
  }

  async function faturar() {
    try {
      const { texto, erro } = mensagemDoFaturamentoAssinado(await faturarEventoAssinado({ eventoId }))
      notify(texto, erro ? 'error' : undefined)
    } catch (erro) {
      const porque = (erro as Error).message || 'falha de conexão'
      notify(
        `Termo assinado, mas não consegui emitir a fatura automaticamente (${porque}). Emita pela tela de Faturas.`,
        'error',
      )
    }
  }

  async function anularDaCasa({ nome }: AssinaturaDaCasa) {
    const motivo = await pedirMotivo(
      evento,
      nome,
      'Anular a assinatura da casa',
      'A assinatura atual sai do termo e um link NOVO de assinatura é gerado e copiado para você mandar à casa.',
    )
    if (!motivo) return
    await gravar(async () => {
      const { token = '' } = await acaoDoTermo({ eventoId, pedido: { acao: 'anularDaCasa', motivo } })
      await navigator.clipboard?.writeText(linkDoTermo(orgId, eventoId, token)).catch(() => {})
      await carregar()
      return 'Assinatura anulada (guardada no histórico) — NOVO link gerado e copiado.'
    }, 'anular a assinatura')
  }

  async function anularDaEmpresa({ nome }: AssinaturaDaEmpresaNoTermo) {
    const motivo = await pedirMotivo(
      evento,
      nome,
      'Anular a assinatura da empresa',
      'A assinatura da empresa sai do termo, e o link de assinatura da empresa que estiver pendente deixa de valer. Depois dá para assinar de novo.',
    )
    const feito = 'Assinatura da empresa anulada (guardada no histórico). Já dá para assinar de novo.'
    if (motivo) await agir({ acao: 'anularDaEmpresa', motivo }, feito, 'anular a assinatura da empresa')
  }

  const { assinaturaLocal: casa = null, assinaturaEmpresa: empresa = null } = termo ?? {}
  const linkVale =
    !!evento.assinaturaEmpresaTokenHash && Date.parse(evento.assinaturaEmpresaTokenValidoAte ?? '') > Date.now()
  return (
    <Janela
      open
      size="lg"
      title="Termo de execução"
      subtitulo={`${nomeDoEvento(evento)}, ${diaBr(evento.data)}`}
      salvando={gravando}
      onClose={aoFechar}
      footer={
        <Botao
          variante="secundario"
          icone={<Printer aria-hidden size={16} />}
          disabled={!termo}
          onClick={() => {
            const problema = termo && abrirTermoDoEvento(termo, { duasVias: true })
            if (problema) notify(problema, 'error')
          }}
        >
          Imprimir as 2 vias
        </Botao>
      }
    >
      {falha && <Aviso gravidade="impede">{falha}</Aviso>}
      {!termo && !falha && <Esqueleto linhas={6} />}
      {termo && (
        <div className="flex flex-col gap-5">
          <RevisaoDoTermo {...termo} />
          <BlocoDaJanela titulo="Pela casa">
            {casa ? (
              <Assinada
                titulo="Assinado pela casa"
                assinatura={casa}
                aoAnular={podeAgir ? () => void anularDaCasa(casa) : null}
              />
            ) : (
              podeAgir && (
                <div className="flex flex-col gap-3">
                  <Botao
                    variante="secundario"
                    className="self-start"
                    icone={<Copy aria-hidden size={16} />}
                    disabled={gravando}
                    onClick={() => void mandarACasa()}
                  >
                    Mandar o link à casa
                  </Botao>
                  <p className="text-sm text-slate-600">Ou assine aqui, com o responsável ao lado:</p>
                  <GradeDoFormulario minimo="11rem">
                    <CampoForm label="Nome do responsável">
                      <CampoTexto maxLength={160} value={form.nome} aoMudar={nome => setForm({ ...form, nome })} />
                    </CampoForm>
                    <CampoForm label="Cargo do responsável">
                      <CampoTexto maxLength={160} value={form.cargo} aoMudar={cargo => setForm({ ...form, cargo })} />
                    </CampoForm>
                    <CampoForm label="Documento">
                      <CampoTexto
                        maxLength={60}
                        value={form.documento}
                        aoMudar={documento => setForm({ ...form, documento })}
                      />
                    </CampoForm>
                  </GradeDoFormulario>
                  <Botao
                    variante="secundario"
                    className="self-start"
                    disabled={gravando || !form.nome.trim()}
                    onClick={() => setDesenho({ ponta: 'casa', ...form })}
                  >
                    Desenhar a assinatura da casa
                  </Botao>
                </div>
              )
            )}
          </BlocoDaJanela>
          <BlocoDaJanela titulo="Pela empresa">
            {empresa ? (
              <Assinada
                titulo="Pela empresa"
                assinatura={empresa}
                aoAnular={ator && temPapel(ator, 'Admin') ? () => void anularDaEmpresa(empresa) : null}
              />
            ) : (
              podeAgir && (
                <div className="flex flex-col gap-2">
                  <p className="text-sm text-slate-700">
                    Falta a assinatura da empresa
                    {linkVale && ` · link enviado, vale até ${dataHoraCurta(evento.assinaturaEmpresaTokenValidoAte)}`}
                  </p>
                  <div className="flex flex-wrap gap-2">
                    <Botao
                      variante="escritorio"
                      disabled={gravando}
                      title="Aplica a assinatura-padrão da empresa no termo (guardada uma vez, um clique depois)"
                      onClick={() => void assinarComPadrao()}
                    >
                      Assinatura-padrão
                    </Botao>
                    <Botao
                      variante="escritorio"
                      disabled={gravando || !nomeCompleto(ator?.nome ?? '')}
                      onClick={() =>
                        setDesenho({ ponta: 'empresa', nome: ator!.nome, cargo: CARGO_PADRAO_DO_EVENTO, documento: '' })
                      }
                    >
                      Assinar agora
                    </Botao>
                    <Botao
                      variante="escritorio"
                      disabled={gravando}
                      title="Link de uso único, 72 h, para o coordenador assinar pela empresa no celular dele"
                      onClick={() => void mandarAEmpresa()}
                    >
                      Mandar link
                    </Botao>
                  </div>
                </div>
              )
            )}
          </BlocoDaJanela>
        </div>
      )}
      {desenho && (
        <AssinaturaPad
          variante="escritorio"
          titulo={desenho.ponta === 'casa' ? desenho.nome : `${desenho.nome} — pela empresa`}
          subtitulo={desenho.cargo || undefined}
          confirmarLabel="Confirmar assinatura ✔"
          onOk={rubrica => aoDesenhar(desenho, rubrica)}
          onCancelar={() => setDesenho(null)}
        />
      )}
    </Janela>
  )
}
