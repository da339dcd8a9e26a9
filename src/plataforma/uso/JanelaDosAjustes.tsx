/*
 * Edits the exchange rate, the default client limit and the monitoring switch, and writes them to
 * one shared settings document. The amounts stay as typed text in the form state and become whole
 * centavos only when they are checked or saved. Saving runs in a fixed order: check the fields,
 * convert them, reduce them to the changes since the window opened, write, and then close.
 */
import { bancoDeDados, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mudancasDaEdicao } from '@/data/gravacao/mudancasDaEdicao'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type AjustesDoUso, errosDosAjustes, valoresDigitados } from './ajustesDoUso'
import { textosDoTotalReal } from './textosDoUso'

export function JanelaDosAjustes({ config, aoFechar }: { config: AjustesDoUso; aoFechar: () => void }) {
  // Holds the settings as they were on the first render. If config changes while the window is
  // open, this stays put, so the edit is still measured against what the person started from.
  const [aoAbrir] = useState(config)
  const [form, setForm] = useState(() => ({
    cotacao: formatarCentavosSemMoeda(config.cotacaoCentavos),
    limite: formatarCentavosSemMoeda(config.limitePadraoCentavos),
    monitoramentoLigado: config.monitoramentoLigado,
  }))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDosAjustes(form))
  const { gravar, gravando } = useGravacao({ frase: erro => `Não salvei: ${motivoDoErro(erro)}` })
  async function salvar() {
    // An amount that lerQuantidade can't read counts as 0 centavos and so fails both checks, which
    // keeps a blank or garbled field from being stored as zero.
    if (cobrarErros()) return
    const salvou = await gravar(async () => {
      // Dots are dropped as thousands separators before the number is read: "1.250,00" gives
      // 125000 centavos. A rate typed as "5.40" is therefore read as 540 reais, and the check
      // above has already refused it for passing 50 reais.
      const ajustes = { ...valoresDigitados(form), monitoramentoLigado: form.monitoramentoLigado }
      // The merge option belongs with the partial object: the fields left out of it have to stay
      // as they are stored.
      await gravarDocumento(
        documentoPorCaminho(bancoDeDados, 'uso_dados_config', 'geral'),
        // Só o que se mudou: os outros podem ser de um colega, ou ainda não ter chegado quando a janela abriu.
        { ...mudancasDaEdicao(aoAbrir, ajustes, aoAbrir), atualizadoEm: agoraEmISO(), atualizadoPor: 'dono' },
        { merge: true },
      )
      return 'Ajustes salvos.'
    })
    // Without a truthy result the window stays open, with the typed text still there for another
    // try.
    if (salvou) aoFechar()
  }
  return (
    <Janela
      open
      title="Ajustes do fluxo de dados"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm
          label="Real por dólar (R$)"
          hint="Quem paga em real paga o preço que a nuvem publica em real; use a cotação que deixa a estimativa parecida com a sua fatura."
          error={erros.cotacao}
        >
          <CampoTexto
            inputMode="decimal"
            value={form.cotacao}
            aoMudar={cotacao => setForm(antes => ({ ...antes, cotacao }))}
          />
        </CampoForm>
        <CampoForm label="Limite padrão por cliente (R$ por mês)" error={erros.limite}>
          <CampoTexto
            inputMode="decimal"
            value={form.limite}
            aoMudar={limite => setForm(antes => ({ ...antes, limite }))}
          />
        </CampoForm>
        <LinhaDeMarcar
          checked={form.monitoramentoLigado}
          aoMudar={monitoramentoLigado => setForm(antes => ({ ...antes, monitoramentoLigado }))}
          detalhe={textosDoTotalReal.ajuste}
        >
          Ler o total real todo dia
        </LinhaDeMarcar>
      </div>
    </Janela>
  )
}
