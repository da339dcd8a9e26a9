/*
 * Shows one provider's tax answers for the receipt, lets someone correct them and writes them back
 * to `prestadores_fiscal` under the provider's id. The stored record feeds
 * formularioFiscalDoPrestador, and local state holds just the edited fields, laid over it on each
 * render. Saving runs the form checks first, then dadosFiscaisDoPrestador builds the record from
 * the form, the record as read and the author. The record has to be read before anything is saved,
 * because the defaults of an unread one would be written as if they were answers.
 */
import { horaDoServidor } from '@nuvem/cliente/banco'
import { useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPodeAcompanhar } from '@/sessao/permissoes/ator'
import type { RespostaDeOutraFonte } from '../tipos'
import {
  abaixoDoSalarioMinimo,
  dadosFiscaisDoPrestador,
  dataDoComprovante,
  declaradoAConferir,
  erroDosDadosFiscais,
  type FormularioFiscalDoPrestador,
  formularioFiscalDoPrestador,
} from './dadosFiscais'
import { respostasDeQuemContribui } from './inss'

/**
 * Shown in this order, since the field is told not to sort. The list also gives the wording for
 * the answer declared at registration, which the notice quotes.
 */
const RESPOSTAS: readonly { id: RespostaDeOutraFonte; nome: string }[] = [
  { id: 'nao_sei', nome: 'Não sei' },
  { id: 'nao', nome: 'Não' },
  { id: 'sim_no_teto', nome: 'Sim, e já chega ao teto' },
  { id: 'sim_em_parte', nome: 'Sim, em parte' },
]

/**
 * There is no entry for "unanswered": the form holds '' then, and the field shows its `vazio`
 * text.
 */
const SIM_OU_NAO = { sim: 'Sim', nao: 'Não' }

interface Props {
  prestador: Prestador
  aoFechar: () => void
}

/** O que o INSS da diária precisa saber da pessoa. */
export function JanelaDosDadosFiscais({ prestador, aoFechar }: Props) {
  const { ator } = useAuth()
  const baseLegal = useFonteDaBase()
  const { data: atual, carregando, erro: falha, semCopia } = useDoc('prestadores_fiscal', prestador.id)
  // A truthy semCopia counts as still loading. Otherwise a missing record would pass for an empty
  // one, and the form would open with "Não sei" and no NIT in place of the saved answers.
  const leitura = estadoDasLeituras({ carregando: carregando || !!semCopia, erro: falha })
  // Holds only what was changed in this window. Untouched fields keep following the record, so
  // data that arrives late still shows up in them.
  const [mudado, setMudado] = useState<Partial<FormularioFiscalDoPrestador>>({})
  // The edits come last so that they win over the record. The current month, cut to YYYY-MM, is
  // only the fallback for a record that has no month of its own.
  const form = { ...formularioFiscalDoPrestador(prestador.id, atual, hoje().slice(0, 7)), ...mudado }
  // Builds on the edits of the current render, so fields that must change together go in one call.
  // Month and amount are sent with `conferido: false`, because a tick given for other figures no
  // longer holds for the new ones.
  const mudar = (mudanca: Partial<FormularioFiscalDoPrestador>) => setMudado({ ...mudado, ...mudanca })
  // Read from the stored record and not from the form, so the notice stays while the person edits
  // and goes once the answers are saved.
  const declarado = declaradoAConferir(atual)
  // Decides whether month, proof and tick are shown. Values typed before the answer changed stay
  // in the form, but dadosFiscaisDoPrestador writes null for those that no longer apply.
  const contribui = respostasDeQuemContribui.includes(form.resposta)
  // At most one error at a time: the field name returned by erroDosDadosFiscais becomes the key,
  // and it must match the `erros.nit`, `erros.baseCentavos` or `erros.comprovante` read by the
  // fields below.
  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    const erro = erroDosDadosFiscais(form)
    return erro ? { [erro.campo]: erro.frase } : {}
  })

  async function salvarDadosFiscais() {
    // With an error pending, it ends here without writing and without a success sentence.
    if (cobrarErros()) return
    // Uses || so that an empty name or email also falls through to the next choice.
    const nome = ator?.perfil?.nome || ator?.email || 'sem nome'
    const autor = { nome, uid: ator?.uid ?? '' }
    // `atual` goes along so that an unchanged check keeps its first stamp. The ISO time marks the
    // update, while the server time is used only for the stamp of the check.
    const dados = dadosFiscaisDoPrestador(form, atual, autor, agoraEmISO(), horaDoServidor())
    // Awaited so that a failed write rejects before the success sentence is returned.
    await setItem('prestadores_fiscal', prestador.id, dados)
    return 'Dados do recibo salvos — valem no próximo pagamento das diárias.'
  }

  // The save action exists only for an actor who is signed in and allowed to act on this provider,
  // and it waits for the reading. The notice about another source shows only while the record has
  // no answer of its own; saving stores at least 'nao_sei', which ends it.
  return (
    <JanelaDeAcao
      title="Dados para o recibo"
      subtitulo={prestador.nome}
      aoFechar={aoFechar}
      fraseDoErro={mensagemDeErro}
      principal={
        !!ator &&
        atorPodeAcompanhar(ator, { id: prestador.id, antes: atual && { ...atual }, depois: {} }) && {
          rotulo: 'Salvar',
          oQueSeFazia: 'salvar os dados do recibo',
          // O formulário só aparece com o que a pessoa já respondeu.
          espera: !!oQueFaltaLer(leitura),
          fazer: salvarDadosFiscais,
        }
      }
    >
      <AguardarLeitura leitura={leitura} oQue="os dados do recibo">
        {declarado.length > 0 && (
          <Aviso>
            No cadastro, a pessoa disse {declarado.join(' e ')}. Já está preenchido aqui: confira e salve, para valer no
            pagamento.
          </Aviso>
        )}
        <CampoForm label="NIT (PIS/NIS)" error={erros.nit}>
          <CampoTexto value={form.nit} inputMode="numeric" maxLength={14} aoMudar={nit => mudar({ nit })} />
        </CampoForm>
        <CampoForm label="É MEI?" hint="De quem é MEI não se desconta o INSS aqui.">
          <Selecao
            value={form.mei}
            vazio="Não respondido"
            ordenar={false}
            opcoes={SIM_OU_NAO}
            aoEscolher={mei => mudar({ mei: mei as FormularioFiscalDoPrestador['mei'] })}
          />
        </CampoForm>
        {atual?.declaradoNoCadastro?.outraFonte && !atual.outraFonte && (
          <Aviso>
            No cadastro, a pessoa respondeu “
            {RESPOSTAS.find(({ id }) => id === atual.declaradoNoCadastro?.outraFonte)?.nome}” a esta pergunta. Confira
            com ela.
          </Aviso>
        )}
        <CampoForm label="Já paga INSS em outro lugar neste mês?">
          <Selecao
            value={form.resposta}
            ordenar={false}
            opcoes={RESPOSTAS}
            aoEscolher={resposta => mudar({ resposta: resposta as RespostaDeOutraFonte })}
          />
        </CampoForm>
        {contribui && (
          <>
            <CampoForm label="Mês" hint="A resposta vale só para ele.">
              <CampoMes valor={form.mes} aoMudar={mes => mudar({ mes, conferido: false })} />
            </CampoForm>
            {form.resposta === 'sim_em_parte' && (
              <CampoForm
                label="Salário de contribuição na outra fonte"
                required
                error={erros.baseCentavos}
                hint={
                  abaixoDoSalarioMinimo(form.baseCentavos, form.mes, baseLegal) &&
                  'É menos que o salário mínimo do mês: confira no contracheque.'
                }
              >
                <CampoDinheiro
                  valueCents={form.baseCentavos}
                  aoMudar={baseCentavos => mudar({ baseCentavos, conferido: false })}
                />
              </CampoForm>
            )}
            <CampoForm label="Comprovante" error={erros.comprovante}>
              <CampoTexto
                value={form.comprovante}
                maxLength={300}
                placeholder="Contracheque de 10/2026 da empresa X"
                aoMudar={comprovante => mudar({ comprovante })}
              />
            </CampoForm>
            <LinhaDeMarcar
              checked={form.conferido}
              aoMudar={conferido => mudar({ conferido })}
              detalhe={
                atual?.comprovanteConferidoEm
                  ? `Conferido por ${atual.comprovanteConferidoPor} em ${dataDoComprovante(atual.comprovanteConferidoEm)}.`
                  : 'Sem a conferência, o desconto segue a regra cheia.'
              }
            >
              Vi o comprovante
            </LinhaDeMarcar>
          </>
        )}
      </AguardarLeitura>
    </JanelaDeAcao>
  )
}
