/*
 * Window for editing the automatic collection settings: the standard schedule, the extra ones that
 * clients can be given, and the WhatsApp template. All edits go into a single draft, which the
 * step editors and the preview of today's sendings also read. Nothing is stored until one of the
 * two buttons is pressed; both save the whole draft and differ only in leaving the charging on or
 * off.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useParametrosDP } from '@/cadastro/parametros'
import { useConexaoWhatsApp } from '@/comunicacao/atender/conexao/useConexaoWhatsApp'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import type { CobrancaAutomatica, PerfilDaRegua } from '@/folha/parametros/cobrancaAutomatica'
import { useAuth } from '@/sessao/contexto'
import { lerRegua, reguaParaGravar } from '../regua'
import { EditorDasEtapas } from './EditorDasEtapas'
import { OQueSaiHoje } from './OQueSaiHoje'

export function JanelaDaRegua({ guardada, aoFechar }: { guardada?: CobrancaAutomatica; aoFechar: () => void }) {
  const { salvar } = useParametrosDP()
  const { orgId } = useAuth()
  // Stays undefined until there is a status, and the step editor shows that differently from
  // `false`.
  const whatsappConectado = useConexaoWhatsApp(orgId).status?.conectado
  // `regua` is the draft on screen and `salvo` its saved counterpart, needed later when storing.
  const { form: regua, salvo, mudar: trocar } = useRascunho(() => lerRegua(guardada))
  // Merges into the draft of the current render. Two calls in the same event would both start from
  // the same `regua`, and the second would drop the first one's change, so fields that change
  // together must go in one call.
  const mudar = (campos: Partial<CobrancaAutomatica>) => trocar({ ...regua, ...campos })
  // Replaces one extra schedule by position, keeping its id and the fields not given.
  const mudarPerfil = (i: number, campos: Partial<PerfilDaRegua>) =>
    mudar({ perfis: regua.perfis.with(i, { ...regua.perfis[i]!, ...campos }) })

  // Builds the action behind a button. `ativo` is the state to be stored, whatever the draft says.
  const gravar = (rotulo: string, ativo: boolean) => ({
    rotulo,
    oQueSeFazia: 'a régua',
    async fazer() {
      // The draft, its saved counterpart and the settings handed to the callback all pass through
      // `reguaParaGravar`, so the three have the same shape. A schedule without a name, for
      // instance, is left out of each of them.
      const comoFica = (cobrancaAutomatica: CobrancaAutomatica) => ({
        cobrancaAutomatica: reguaParaGravar(cobrancaAutomatica),
      })
      await salvar(comoFica({ ...regua, ativo }), comoFica(salvo), ({ cobrancaAutomatica }) =>
        comoFica(lerRegua(cobrancaAutomatica)),
      ).catch(erro => {
        // Shows the specific reason when the refusal has one and a general sentence otherwise.
        // Throwing again keeps the action from returning its success message.
        throw new Error(motivoDaRecusa(erro) ?? 'Não consegui gravar.')
      })
      return ativo ? 'Régua ligada — as cobranças saem de segunda a sábado, às 8h05.' : 'Régua desligada.'
    },
  })

  // With charging on, the buttons read 'Salvar' and 'Desligar'; with it off, 'Salvar e ligar' and
  // 'Salvar desligada'. Turning it off therefore also stores any edits made. A new schedule starts
  // with the standard steps as they are in the draft at that moment, and later changes to either
  // do not touch the other, since the editor replaces lists instead of altering them. For the
  // preview, an unknown WhatsApp connection counts as not connected.
  return (
    <JanelaDeAcao
      size="lg"
      title="Régua de cobrança"
      subtitulo={`${regua.ativo ? 'Ligada' : 'Desligada'} · cada etapa sai uma vez por fatura, de segunda a sábado, às 8h05.`}
      aoFechar={aoFechar}
      principal={gravar(regua.ativo ? 'Salvar' : 'Salvar e ligar', true)}
      outro={gravar(regua.ativo ? 'Desligar' : 'Salvar desligada', false)}
    >
      <BlocoDaJanela titulo="Régua padrão">
        <EditorDasEtapas
          etapas={regua.etapas}
          aoMudar={etapas => mudar({ etapas })}
          whatsappConectado={whatsappConectado}
        />
      </BlocoDaJanela>
      <BlocoDaJanela titulo="Outras réguas" apoio="Escolhe-se na ficha do cliente.">
        <div className="flex flex-col gap-3">
          {regua.perfis.map((perfil, i) => (
            <CartaoDeLinha
              key={perfil.id}
              titulo={perfil.nome || 'Nova régua'}
              acoes={<BotaoRemover onClick={() => mudar({ perfis: regua.perfis.toSpliced(i, 1) })} />}
            >
              <CampoForm label="Nome" hint="Sem nome, ela não é gravada.">
                <CampoTexto maxLength={60} value={perfil.nome} aoMudar={nome => mudarPerfil(i, { nome })} />
              </CampoForm>
              <EditorDasEtapas
                etapas={perfil.etapas}
                aoMudar={etapas => mudarPerfil(i, { etapas })}
                whatsappConectado={whatsappConectado}
              />
            </CartaoDeLinha>
          ))}
          <BotaoAdicionar
            onClick={() => mudar({ perfis: [...regua.perfis, { id: novoId(), nome: '', etapas: regua.etapas }] })}
          >
            Adicionar régua
          </BotaoAdicionar>
        </div>
      </BlocoDaJanela>
      <CampoForm
        label="Modelo do WhatsApp"
        hint='O modelo aprovado com que se cobra quem não escreveu nas últimas 24 horas. O do sistema é "cobranca_fatura"; outro tem de ter as mesmas quatro variáveis: cliente, fatura, valor e vencimento.'
      >
        <CampoTexto
          value={regua.whatsappModelo.nome}
          aoMudar={nome => mudar({ whatsappModelo: { ...regua.whatsappModelo, nome } })}
        />
      </CampoForm>
      <OQueSaiHoje regua={regua} whatsappConectado={whatsappConectado === true} />
    </JanelaDeAcao>
  )
}
