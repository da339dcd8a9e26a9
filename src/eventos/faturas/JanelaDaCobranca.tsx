/*
 * Edits the billing settings shared by the event invoices: issuing company, what goes in the
 * e-mail, payment instructions and a reserve Pix key. A local draft starts from the saved values,
 * and dicas reads that draft on each render to tell how the Pix would come out before anything is
 * saved. Saving splits the draft over two documents, config/eventos for company and sending choice
 * and config/faturamento for instructions and Pix. The window closes only after both steps
 * succeed.
 */
import type { ReactNode } from 'react'
import type { EnvioDaFatura } from '@/cadastro/clienteDeEvento'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { normalizarChavePix } from '@/financeiro/pix/chavePix'
import { problemaDoPix } from '@/financeiro/pix/pixBrCode'
import { useAuth } from '@/sessao/contexto'
import { envioPadraoDoAmbiente, OPCOES_DE_ENVIO_DA_FATURA } from '../casas/envioDaFatura'
import { porQueSaiSemPix } from './pixDaFatura'
import type { CobrancaNaTela } from './useCobrancaDosEventos'

/**
 * Keyed by the two values of origem that mean the company has its own key; dicas looks up the
 * place name here.
 */
const ONDE = { conta: 'Contas & Saldos', ficha: 'ficha da empresa' }

/**
 * The prop is renamed to tela because it carries an inner cobranca, the saved billing document,
 * which is used under that name below.
 */
export function JanelaDaCobranca({ cobranca: tela, aoFechar }: { cobranca: CobrancaNaTela; aoFechar: () => void }) {
  const { empresas, cobranca, cfg, recebimentoDa } = tela
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  // Absent values become '' so the text fields start with a string. The draft is separate from the
  // saved data until salvar runs.
  const { form, mudar, alterado } = useRascunho(() => ({
    empresaId: cfg.empresaEmissoraId ?? '',
    envio: envioPadraoDoAmbiente(cfg),
    instrucoesPagamento: cobranca.instrucoesPagamento ?? '',
    pixChave: cobranca.pixChave ?? '',
    pixNome: cobranca.pixNome ?? '',
    pixCidade: cobranca.pixCidade ?? '',
  }))
  // Merges into the previous draft rather than the rendered one, so two changes in a row do not
  // erase each other.
  const campo = (mudanca: Partial<typeof form>) => mudar(antes => ({ ...antes, ...mudanca }))
  // Null while no company is chosen or when the id is not in the list.
  const empresa = empresas.find(({ id }) => id === form.empresaId) ?? null

  function dicas(): ReactNode[] {
    // Resolves the Pix with the unsaved draft, tying the reserve key to the company selected on
    // screen just as salvar will do with pixEmpresaId.
    const recebimento = recebimentoDa(empresa, { ...form, pixEmpresaId: form.empresaId })
    const { origem, recusa, pix } = recebimento
    // The company's own key wins over the one typed here, so the hints stop at this point and do
    // not judge the reserve key. semPix is falsy when nothing blocks the QR, and the render
    // filters it out.
    if (origem === 'conta' || origem === 'ficha') {
      const semPix = porQueSaiSemPix(recebimento)
      return [
        `${empresa?.nome} já tem chave Pix própria (${ONDE[origem]}) — é ela que sai na fatura; esta daqui só vale para empresa sem chave cadastrada.`,
        semPix && `⚠ ${semPix} Até se corrigir na ficha da empresa, ou em Contas & Saldos, a fatura sai sem o QR.`,
      ]
    }
    if (recusa) return [`⚠ ${recusa}`]
    // When the reserve was resolved, its whole pix data is checked; otherwise only the typed key
    // is, so the hint can still say what is wrong with it.
    const problema = problemaDoPix(origem === 'reserva' ? pix : { chave: form.pixChave })
    if (problema) return [`⚠ ${problema} A fatura sai sem o QR.`]
    const normalizada = normalizarChavePix(form.pixChave)
    // The second hint appears only if normalising changes the trimmed key; otherwise the entry is
    // false and is dropped before rendering.
    return [
      '✓ Pronto — as próximas faturas saem com o QR do Pix.',
      normalizada !== form.pixChave.trim() &&
        `No código a chave vai como ${normalizada} — é o formato que o Banco Central registra. Com pontuação, o banco do cliente recusa.`,
      <>
        Confira que o <b>nome</b> bate com o titular da chave: quem paga vê o nome do titular no aplicativo, e
        divergência gera desconfiança.
      </>,
    ]
  }

  const salvar = async () => {
    const feito = await gravar(async () => {
      const { empresaId, envio, instrucoesPagamento, pixChave, pixNome, pixCidade } = form
      // Collects only what differs from cfg. An empty company adds no keys, since spreading ''
      // gives nothing, so the saved issuer stays. A new company also records who changed it and
      // when, with name first, then e-mail, then null.
      const doEvento = {
        ...(empresaId &&
          empresaId !== cfg.empresaEmissoraId && {
            empresaEmissoraId: empresaId,
            empresaEmissoraAlteradaPor: ator?.nome || ator?.email || null,
            empresaEmissoraAlteradaEm: agoraEmISO(),
          }),
        ...(envio !== cfg.envioDaFaturaPadrao && { envioDaFaturaPadrao: envio }),
      }
      // With no difference there is nothing to write, and config/eventos is left alone.
      if (Object.keys(doEvento).length) await gravarEdicao('config', 'eventos', {}, doEvento, { criar: true })
      // Rebuilding the earlier document this way gives it an instrucoesPagamento key even when the
      // saved one has none; its value is then undefined.
      const { instrucoesPagamento: antes, ...pixDeAntes } = cobranca
      // The new version starts from the saved cobranca, so fields this window does not show are
      // carried along, and texts are trimmed. pixEmpresaId ties the reserve key to the chosen
      // company, or is null without one.
      await gravarEdicao(
        'config',
        'faturamento',
        { instrucoesPagamento: antes, ...pixDeAntes },
        {
          ...cobranca,
          instrucoesPagamento: instrucoesPagamento.trim(),
          pixChave: pixChave.trim(),
          pixNome: pixNome.trim(),
          pixCidade: pixCidade.trim(),
          pixEmpresaId: empresaId || null,
        },
        { criar: true },
      )
      return 'Dados de cobrança salvos — já entram em todas as faturas.'
    }, 'salvar os dados de cobrança')
    // Without a successful save the window stays open and the draft is kept for another try.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title="Dados de cobrança"
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <CampoForm label="Empresa que emite" hint="Vale para as próximas faturas.">
            <Selecao
              value={form.empresaId}
              vazio="Escolha a empresa"
              opcoes={empresas}
              ordenar
              aoEscolher={empresaId => campo({ empresaId })}
            />
          </CampoForm>
          <CampoForm label="O que vai no e-mail" hint="De quem não escolheu outra coisa no cadastro.">
            <Selecao
              value={form.envio}
              opcoes={OPCOES_DE_ENVIO_DA_FATURA}
              aoEscolher={envio => campo({ envio: envio as EnvioDaFatura })}
            />
          </CampoForm>
        </GradeDoFormulario>
        <CampoForm label="Como pagar" hint="Sai em todas as faturas dos eventos.">
          <CaixaDeTexto
            maxLength={1000}
            value={form.instrucoesPagamento}
            aoMudar={instrucoesPagamento => campo({ instrucoesPagamento })}
          />
        </CampoForm>
        <GradeDoFormulario>
          <CampoForm label="Chave Pix de reserva">
            <CampoTexto maxLength={77} value={form.pixChave} aoMudar={pixChave => campo({ pixChave })} />
          </CampoForm>
          <CampoForm label="Nome do recebedor">
            <CampoTexto maxLength={60} value={form.pixNome} aoMudar={pixNome => campo({ pixNome })} />
          </CampoForm>
          <CampoForm label="Cidade do recebedor">
            <CampoTexto maxLength={40} value={form.pixCidade} aoMudar={pixCidade => campo({ pixCidade })} />
          </CampoForm>
        </GradeDoFormulario>
        <NotaDoFormulario>
          {dicas()
            .filter(Boolean)
            .map((dica, i) => (
              <p key={i}>{dica}</p>
            ))}
        </NotaDoFormulario>
      </div>
    </Janela>
  )
}
