/*
 * Creates a rubrica with the company's own code from a draft that already carries the verba it
 * will serve. The form is checked in the browser with `errosDaRubrica`, then sent to the eSocial
 * service as a new table row, and the window closes only if the saving succeeds. Field errors
 * appear beside their fields, while a failure of the request appears at the foot of the window.
 */
import { useState } from 'react'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { CAMPOS_DE_INCIDENCIA, INCIDENCIAS } from '../incidencias'
import { nomeDaVerba } from '../rubricaDaEmpresa'
import { naturezaNaData } from '../tabela/naturezaNaData'
import { type CamposDaRubrica, errosDaRubrica } from '../tabela/validarRubrica'

interface Props {
  empresaId: string
  rascunho: CamposDaRubrica
  aoFechar: () => void
}

export function JanelaDeCriarRubrica({ empresaId, rascunho, aoFechar }: Props) {
  // The current month as AAAA-MM, cut from today's date. In 2025-03 the form starts at 2025-02 and
  // the month field goes up to 2025-04.
  const mes = hoje().slice(0, 7)
  // A folha que está aberta costuma ser a do mês passado.
  const { form, mudar } = useRascunho(() => ({ ...rascunho, iniValid: mesAnterior(mes) }))
  const [erro, mostrarErro] = useState('')
  // A failed request is turned into a phrase by `mensagemDoErroDoEsocial` and lands in `erro`,
  // leaving the window open with what was typed.
  const { gravar, gravando: salvando } = useGravacao({ frase: mensagemDoErroDoEsocial, mostrarErro })
  // Worked out again on each render, because the answer depends on both the code and the start
  // month: changing either one updates the name or the reason shown in the field.
  const natureza = naturezaNaData(form.natRubr, form.iniValid)
  // `aceitarSemNatureza` isn't passed, so here a rubrica without natureza is refused.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaRubrica(form, { iniValid: form.iniValid }))
  // Ties a field to the form by its name. A null or undefined value becomes an empty string, which
  // keeps the input controlled by React.
  const ligar = (campo: keyof typeof form) => ({
    value: form[campo] ?? '',
    onChange: ({ target }: { target: { value: string } }) => mudar({ ...form, [campo]: target.value }),
  })

  async function criar() {
    // The start month belongs to the validity of the row, not to the rubrica's data, so it is
    // taken out before sending. With `fimValid` null the row has no end.
    const { iniValid, ...dados } = form
    const { verbaTiradaDe } = await pedirAoEsocial<typeof import('../servidor/salvarLinhaDeTabela.acao')>({
      acao: 'salvarLinhaDeTabela',
      empresaId,
      nova: true,
      linha: { tipo: 'rubrica', codigo: dados.codRubr ?? '', iniValid, fimValid: null, dados },
    })
    // This text is what `gravar` receives on success. If the verba belonged to another rubrica,
    // the server says which one lost it and the person is told.
    return `Rubrica criada — a conferir pelo contador.${verbaTiradaDe ? ` A verba saiu da rubrica ${verbaTiradaDe}.` : ''}`
  }

  // `cobrarErros` comes first so that nothing is sent while a field has an error.
  async function salvar() {
    if (cobrarErros()) return
    if (await gravar(criar)) aoFechar()
  }

  // The limits of 30 and 100 characters are the same ones `errosDaRubrica` applies to the code and
  // the name; change them together.
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Criar rubrica com código próprio"
      subtitulo={`Passa a ser o código de "${nomeDaVerba(form.verba ?? '')}" no contracheque.`}
      principal={{ rotulo: 'Criar rubrica', gravando: salvando, aoClicar: salvar }}
    >
      <GradeDoFormulario>
        <CampoForm label="Código" required error={erros.codRubr}>
          <CampoTexto {...ligar('codRubr')} maxLength={30} />
        </CampoForm>
        <CampoForm label="Nome" required error={erros.dscRubr}>
          <CampoTexto {...ligar('dscRubr')} maxLength={100} />
        </CampoForm>
        <CampoForm label="Natureza (Tabela 03)" required hint={natureza.nome} error={natureza.motivo}>
          <CampoTexto {...ligar('natRubr')} inputMode="numeric" maxLength={4} />
        </CampoForm>
        <CampoForm label="Vale a partir de">
          <CampoMes ate={proximaCompetencia(mes)} valor={form.iniValid} aoMudar={iniValid => mudar({ iniValid })} />
        </CampoForm>
        {CAMPOS_DE_INCIDENCIA.map(campo => (
          <CampoForm key={campo} label={`Incidência de ${INCIDENCIAS[campo].tributo}`}>
            <Selecao
              {...ligar(campo)}
              ordenar
              opcoes={Object.entries(INCIDENCIAS[campo].textos).map(([codigo, texto]) => ({
                id: codigo,
                nome: `${codigo} — ${texto}`,
              }))}
            />
          </CampoForm>
        ))}
      </GradeDoFormulario>
      {erro && (
        <Aviso gravidade="impede" papel="alert" className="mt-4">
          {erro}
        </Aviso>
      )}
    </Janela>
  )
}
