/*
 * Issues an invoice for one house: the user picks the client and the issuing company, ticks the
 * nights, and sets discount, surcharge and due days. The nights, subtotal and total are worked out
 * again on each render from the client, the ticks and the form, so none of them is stored. The
 * server receives the choices together with the total the user saw, under a request key that stays
 * the same while the window is mounted.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { useRef, useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import type { PeriodoDosEventos } from '@/eventos/noite/periodo'
import type { DadosDosEventos } from '@/eventos/noite/useDadosDosEventos'
import { useEventosConfig } from '@/eventos/noite/useEventosConfig'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import type { FaturaDeEvento } from '../tipos'
import { eventosFaturaveis } from './fatura'

const agir = noServidor<typeof import('./servidor/faturaDoEvento.funcao')>('faturaDoEvento')

/**
 * Kept as text because it fills a text field; it becomes a number only when the invoice is sent.
 */
const PRAZO_PADRAO = '10'
/**
 * Bounds that take in every four-digit year, so the nights offered here are not cut by date.
 */
const TUDO: PeriodoDosEventos = { de: '0000-01-01', ate: '9999-12-31' }

interface Props {
  dados: Pick<DadosDosEventos, 'eventos' | 'presencasIdx' | 'clientes'>
  faturas: readonly FaturaDeEvento[]
  empresas: readonly Empresa[]
  clienteId?: string
  aoFechar: () => void
}

export function JanelaDaFatura({ dados, faturas, empresas, clienteId: inicial = '', aoFechar }: Props) {
  const { cfg } = useEventosConfig()
  // A mesma em todas as tentativas: uma resposta que se perdeu não emite duas faturas.
  const chave = useRef(novoId())
  // The prop only seeds the state. A later change to it while the window is open does not replace
  // the chosen client.
  const [clienteId, setClienteId] = useState(inicial)
  // null means the user has not touched the ticks and every night counts as chosen. An empty array
  // is different: everything was unticked.
  const [marcados, setMarcados] = useState<readonly string[] | null>(null)
  const [form, setForm] = useState({ empresaId: '', desconto: 0, acrescimo: 0, dias: PRAZO_PADRAO, observacao: '' })
  const { gravar, gravando } = useGravacao({ frase: mensagemDaRecusa })
  const mudar = (mudanca: Partial<typeof form>) => setForm(antes => ({ ...antes, ...mudanca }))

  // No client, no nights. Nights that are already on an invoice are removed, so they cannot be
  // ticked again.
  const faturaveis = clienteId
    ? eventosFaturaveis(dados.eventos, dados.presencasIdx, faturas, clienteId, TUDO).filter(e => !e.jaFaturado)
    : []
  // Filtering from faturaveis means a ticked night that gets invoiced meanwhile drops out of the
  // choice and of the total.
  const escolhidos = faturaveis.filter(({ evento }) => !marcados || marcados.includes(evento.id))
  const subtotal = escolhidos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  // In cents: nights worth 50_000 with a 20_000 discount and no surcharge give 30_000. It can go
  // below zero while a large discount is being typed; the text on screen stops at 0 and the
  // discount check holds back the sending.
  const total = subtotal - form.desconto + form.acrescimo
  // The user's pick wins over the configured company. Working it out here, instead of copying it
  // into the form, lets a configuration that loads late still fill the field.
  const empresaId = form.empresaId || cfg.empresaEmissoraId || ''
  // The message about nights waits until a client is chosen, so an empty form does not complain
  // about both. A discount equal to the subtotal is accepted.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    cliente: clienteId ? '' : 'Escolha a casa de show.',
    eventos: clienteId && !escolhidos.length ? 'Marque ao menos um evento para cobrar.' : '',
    empresa: empresaId ? '' : 'Escolha a empresa que emite a fatura.',
    desconto: form.desconto > subtotal ? 'O desconto passa do valor dos eventos.' : '',
  }))

  // Starts from the nights currently chosen, which turns the initial null into a real list. With
  // a, b and c all ticked, unticking b stores a and c.
  const alternar = (id: string, com: boolean) => {
    const antes = escolhidos.map(({ evento }) => evento.id)
    setMarcados(com ? [...antes, id] : antes.filter(outro => outro !== id))
  }

  // Repeating a failed attempt sends the same chave. The number of days is the typed digits, with
  // an empty field sent as 0.
  async function emitir() {
    if (cobrarErros()) return
    const feito = await gravar(
      () =>
        agir({
          acao: 'emitir',
          chave: chave.current,
          clienteId,
          empresaId,
          eventoIds: escolhidos.map(({ evento }) => evento.id),
          descontoCentavos: form.desconto,
          acrescimoCentavos: form.acrescimo,
          diasDeVencimento: Number(form.dias) || 0,
          observacao: form.observacao,
          totalVistoCentavos: total,
        }),
      'emitir a fatura',
    )
    // Closes only on success, so after a refusal the form and the ticks are still there for
    // another try.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title="Emitir fatura"
      salvando={gravando}
      onClose={aoFechar}
      footer={<RodapeDoFormulario salvando={gravando} rotulo="Emitir a fatura" aoSalvar={() => void emitir()} />}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <CampoForm label="Contratante" required error={erros.cliente}>
            <Selecao
              value={clienteId}
              vazio="Escolha a casa"
              opcoes={dados.clientes}
              ordenar
              aoEscolher={id => {
                setClienteId(id)
                // The ticks hold ids of the previous house's nights. Kept, they would match none
                // of the new ones and leave everything unticked.
                setMarcados(null)
              }}
            />
          </CampoForm>
          <CampoForm label="Empresa que emite" required error={erros.empresa}>
            <Selecao
              value={empresaId}
              vazio="Escolha a empresa"
              opcoes={empresas}
              ordenar
              aoEscolher={id => mudar({ empresaId: id })}
            />
          </CampoForm>
        </GradeDoFormulario>
        {clienteId && (
          <GrupoForm label="Noites a cobrar" error={erros.eventos}>
            <div className="flex flex-col gap-1">
              {faturaveis.map(({ evento, valorCentavos, pessoas, comAceite }) => (
                <LinhaDeMarcar
                  key={evento.id}
                  checked={escolhidos.some(e => e.evento.id === evento.id)}
                  onChange={com => alternar(evento.id, com)}
                  detalhe={`${pessoas} pessoa(s) · ${formatarCentavos(valorCentavos)}`}
                >
                  {diaBr(evento.data)} · {evento.localNome} {evento.nome && `· ${evento.nome}`}{' '}
                  {!comAceite && <Selo tom="atencao">sem aceite</Selo>}
                </LinhaDeMarcar>
              ))}
              {!faturaveis.length && (
                <NotaDoFormulario>
                  Nenhuma noite encerrada por cobrar neste período. Aumente o período da tela para ver as mais antigas.
                </NotaDoFormulario>
              )}
            </div>
          </GrupoForm>
        )}
        <GradeDoFormulario>
          <CampoForm label="Desconto" error={erros.desconto}>
            <CampoDinheiro valueCents={form.desconto} onChangeCents={desconto => mudar({ desconto })} />
          </CampoForm>
          <CampoForm label="Acréscimo">
            <CampoDinheiro valueCents={form.acrescimo} onChangeCents={acrescimo => mudar({ acrescimo })} />
          </CampoForm>
          <CampoForm label="Vence em quantos dias" hint={`Emitida hoje, ${diaBr(hoje())}.`}>
            <CampoTexto
              inputMode="numeric"
              value={form.dias}
              aoMudar={dias => mudar({ dias: dias.replace(/\D/g, '').slice(0, 3) })}
            />
          </CampoForm>
        </GradeDoFormulario>
        <CampoForm label="Observação" hint="Sai impressa na fatura.">
          <CaixaDeTexto maxLength={2000} value={form.observacao} aoMudar={observacao => mudar({ observacao })} />
        </CampoForm>
        <p className="text-right text-lg font-semibold" role="status">
          Total: {formatarCentavos(Math.max(0, total))}
        </p>
      </div>
    </Janela>
  )
}
