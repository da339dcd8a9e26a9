/*
 * Draws the fields for the defaults a new request starts from: deadlines, reminders, order of
 * signing, channels of the code, switches and message. It holds no state: values come from form,
 * and each control hands mudar only its own field. Nested values go up whole, so prazosPorTipo is
 * copied with one key replaced. Numbers typed in the fields drawn here pass through numero before
 * they reach the draft.
 */
import { soDigitos } from '@/data/texto/basico'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_LARGA } from '@/data/ui/formulario/secoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CANAIS_DO_CODIGO, ROTULOS_DOS_CANAIS, tamanhoMaximoDaMensagem } from '../envelope/constantes'
import { CampoLembreteAutomatico, CampoPrazoEmDias } from '../enviar/AssinaturaDaEmpresa'
import { TIPOS_COM_PRAZO } from './config'
import type { PartesDoFormulario } from './FormularioDosAjustes'

/**
 * The keys are the values ordemPadrao takes, so choosing a segment stores the key and not the
 * label.
 */
const ORDENS = { paralela: 'Todos ao mesmo tempo', sequencial: 'Um depois do outro' }

/**
 * Turns typed text into a number from its first three digits: "1234" becomes 123, and a text
 * without digits becomes 0, since Number('') is 0. The cut limits length and not value, so 999
 * gets into the draft and errosDaConfig is what refuses it.
 */
const numero = (texto: string) => Number(soDigitos(texto).slice(0, 3))

/**
 * A deadline of 0 shows as an empty field, so it can be cleared and typed again; the reminder
 * interval shows its 0, because there it means no reminder. That interval field appears only while
 * lembretePadrao.vezesPorDia is 0 or the field has an error, so the error is not hidden along with
 * it. The deadlines by type share one error, which therefore shows under each of them.
 */
export function PadroesDoEnvio({ form, mudar, erros }: PartesDoFormulario) {
  // Ticking a channel filters CANAIS_DO_CODIGO again instead of appending to canaisPadrao, so the
  // result keeps the order of that constant, whatever the order of the clicks, and cannot hold a
  // channel twice.
  const { canaisPadrao, prazosPorTipo, lembretePadrao, mensagemPadrao } = form
  return (
    <>
      <GradeDoFormulario minimo={LARGURA_LARGA}>
        <CampoPrazoEmDias
          dias={form.prazoDiasPadrao}
          error={erros.prazoDiasPadrao}
          aoMudar={prazoDiasPadrao => mudar({ prazoDiasPadrao })}
        />
        {Object.entries(TIPOS_COM_PRAZO).map(([tipo, { rotulo }]) => (
          <CampoForm key={tipo} label={`Prazo de ${rotulo.toLowerCase()}, em dias`} error={erros.prazosPorTipo}>
            <CampoTexto
              inputMode="numeric"
              value={prazosPorTipo[tipo] || ''}
              aoMudar={texto => mudar({ prazosPorTipo: { ...prazosPorTipo, [tipo]: numero(texto) } })}
            />
          </CampoForm>
        ))}
      </GradeDoFormulario>
      <CampoLembreteAutomatico
        lembrete={lembretePadrao}
        aoMudar={novo => mudar({ lembretePadrao: novo })}
        aCadaDias={form.lembreteACadaDiasPadrao}
      />
      {(!lembretePadrao.vezesPorDia || erros.lembreteACadaDiasPadrao) && (
        <CampoForm
          label="Um lembrete a cada quantos dias"
          hint="0 = nenhum"
          error={erros.lembreteACadaDiasPadrao}
          className="max-w-56"
        >
          <CampoTexto
            inputMode="numeric"
            value={form.lembreteACadaDiasPadrao}
            aoMudar={texto => mudar({ lembreteACadaDiasPadrao: numero(texto) })}
          />
        </CampoForm>
      )}
      <GrupoForm label="Ordem das assinaturas">
        <Segmentos
          rotulo="Ordem das assinaturas"
          valor={form.ordemPadrao}
          opcoes={ORDENS}
          aoMudar={ordemPadrao => mudar({ ordemPadrao })}
        />
      </GrupoForm>
      <GrupoForm label="Por onde vai o código de confirmação" error={erros.canaisPadrao}>
        {CANAIS_DO_CODIGO.map(canal => (
          <LinhaDeMarcar
            key={canal}
            checked={canaisPadrao.includes(canal)}
            aoMudar={com =>
              mudar({
                canaisPadrao: CANAIS_DO_CODIGO.filter(outro => (outro === canal ? com : canaisPadrao.includes(outro))),
              })
            }
          >
            {ROTULOS_DOS_CANAIS[canal]}
          </LinhaDeMarcar>
        ))}
      </GrupoForm>
      <div>
        <LinhaDeMarcar
          checked={form.canalDiferenteDoLink}
          detalhe="Quem tem só um contato continua a receber os dois por ele."
          aoMudar={canalDiferenteDoLink => mudar({ canalDiferenteDoLink })}
        >
          O código vai por um canal diferente do link
        </LinhaDeMarcar>
        <LinhaDeMarcar
          checked={form.pedirCpfDeColaborador}
          detalhe="O CPF digitado tem de ser o da ficha."
          aoMudar={pedirCpfDeColaborador => mudar({ pedirCpfDeColaborador })}
        >
          Pedir que o colaborador confirme o CPF
        </LinhaDeMarcar>
        <LinhaDeMarcar
          checked={form.avisoNoRelogio}
          detalhe="Depois de bater o ponto, a pessoa vê quantos documentos esperam por ela."
          aoMudar={avisoNoRelogio => mudar({ avisoNoRelogio })}
        >
          Avisar no relógio de ponto
        </LinhaDeMarcar>
      </div>
      <CampoForm
        label="Mensagem padrão"
        hint={`Já vem escrita em cada envio. (${mensagemPadrao.length}/${tamanhoMaximoDaMensagem})`}
        error={erros.mensagemPadrao}
      >
        <CaixaDeTexto
          maxLength={tamanhoMaximoDaMensagem}
          value={mensagemPadrao}
          aoMudar={nova => mudar({ mensagemPadrao: nova })}
        />
      </CampoForm>
    </>
  )
}
