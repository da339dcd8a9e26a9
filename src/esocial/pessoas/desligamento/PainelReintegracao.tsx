/*
 * Collects the data for a reintegration and generates its S-2298 on the same matrícula as the
 * accepted termination. The form state is turned into clean data on each render, that data is
 * checked against the termination day and today, and the resulting refusal both explains the
 * problem and locks the button. Generating leaves the event in the Central for approval; nothing
 * is sent from here.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { matriculaNoEsocial } from '../../admissao/contrato'
import { gerarDaPessoa } from '../gerarDaPessoa'
import { Coluna, Notas } from '../pecas'
import { usePedido } from '../usePedido'
import type { PropsDaPessoa } from '../usePessoaNoEsocial'
import { desligamentoDaMatricula, diaDoDesligamento, doAmbiente } from '../vinculo'
import { conferirReintegracao, type DadosDaReintegracao, TIPOS_DE_REINTEGRACAO } from './reintegracao'

const NOTAS = [
  'O desligamento e a rescisão ficam no histórico; o que foi pago se acerta com o contador.',
  'Desde o início dos efeitos financeiros o salário é devido. A folha do mês da volta já o paga; as que fecharam sem a pessoa, só depois de reabertas.',
]

export function PainelReintegracao({ pessoa: { ficha, eventos, ambiente } }: PropsDaPessoa) {
  // Type 9 shows neither the process nor the amnesty field, so the form opens with only the two
  // dates to fill in.
  const [form, setForm] = useState({ tpReint: '9', nrProcJud: '', nrLeiAnistia: '', dtEfetRetorno: '', dtEfeito: '' })
  const { ocupado, pedir } = usePedido()
  // Merges into the latest state, so two changes in the same render do not overwrite each other.
  const mudar = (parte: Partial<typeof form>) => setForm(atual => ({ ...atual, ...parte }))
  // Looked up by matrícula and within the current environment, so a termination from another
  // contract or from the tests does not count.
  const desligamento = desligamentoDaMatricula(doAmbiente(eventos, ambiente), matriculaNoEsocial(ficha))
  // The form keeps what was typed in a field now hidden, but the data does not. Type a process
  // number under type 1 and switch to 2: nrProcJud goes as null, and the number is back on screen
  // if the user returns to 1.
  const dados: DadosDaReintegracao = {
    ...form,
    tipo: 'reintegracao',
    nrProcJud: form.tpReint === '1' ? form.nrProcJud : null,
    nrLeiAnistia: form.tpReint === '2' ? form.nrLeiAnistia : null,
  }
  // With no termination there is no day to compare with, so the refusal is fixed and the check is
  // not called.
  const recusa = desligamento
    ? conferirReintegracao(dados, diaDoDesligamento(desligamento), hoje())
    : 'Não há desligamento aceito a desfazer neste ambiente.'
  // Reached only with recusa empty, since the button is disabled otherwise; dados is therefore the
  // same data that passed the check.
  const gerar = () =>
    pedir(async () => {
      await gerarDaPessoa(ficha, 'S-2298', dados)
      return 'Reintegração gerada na Central do eSocial. Aprove em Pede ação para enviar; quando o governo aceitar (na produção), a ficha volta sozinha.'
    })
  // The refusal stays hidden until one of the dates is filled in, so an untouched form does not
  // open with a warning. A missing termination shows at once, because no typing would solve it.
  return (
    <Coluna>
      {desligamento && (
        <p className="break-words">
          Desligamento aceito: último dia {diaBr(diaDoDesligamento(desligamento))}
          {desligamento.recibo && ` (recibo ${desligamento.recibo})`}. A reintegração vai na mesma matrícula.
        </p>
      )}
      <GradeDoFormulario>
        <CampoForm label="Tipo de reintegração">
          <Selecao value={form.tpReint} aoEscolher={tpReint => mudar({ tpReint })} opcoes={TIPOS_DE_REINTEGRACAO} />
        </CampoForm>
        {form.tpReint === '1' && (
          <CampoForm label="Número do processo (20 algarismos)">
            <CampoTexto
              value={form.nrProcJud}
              inputMode="numeric"
              placeholder="0000000-00.0000.0.00.0000"
              aoMudar={nrProcJud => mudar({ nrProcJud })}
            />
          </CampoForm>
        )}
        {form.tpReint === '2' && (
          <CampoForm label="Lei de anistia (número e ano, sem pontos)">
            <CampoTexto
              value={form.nrLeiAnistia}
              placeholder="Ex.: 88781994"
              aoMudar={nrLeiAnistia => mudar({ nrLeiAnistia })}
            />
          </CampoForm>
        )}
        <CampoForm label="Data do efetivo retorno">
          <CampoData value={form.dtEfetRetorno} aoMudar={dtEfetRetorno => mudar({ dtEfetRetorno })} />
        </CampoForm>
        <CampoForm label="Início dos efeitos financeiros">
          <CampoData value={form.dtEfeito} aoMudar={dtEfeito => mudar({ dtEfeito })} />
        </CampoForm>
      </GradeDoFormulario>
      <Notas notas={NOTAS} />
      {recusa && (!desligamento || form.dtEfetRetorno || form.dtEfeito) && <Aviso>{recusa}</Aviso>}
      <Botao className="self-start" disabled={ocupado || !!recusa} onClick={gerar}>
        {ocupado ? 'Gerando…' : 'Gerar a reintegração (S-2298)'}
      </Botao>
    </Coluna>
  )
}
