/*
 * Edits which account of the office's plan one category falls into, and stores the answer in the
 * draft. The fields start from the best value already known, and on each render they are assembled
 * into one mapping that is checked for errors and warnings. Errors go to the window as its
 * problem, while warnings are just shown. Saving sends that same mapping, so what was checked is
 * what gets written.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { PREFIXO_DO_DE_PARA } from '@/data/contador/dePara'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useArea } from '../../entrar/area'
import type { ChaveDoCatalogo } from '../../valores/chaves'
import {
  avisosDoDePara,
  type DeParaDaConta,
  NATUREZAS_DA_CONTA,
  naturezaDoReferencial,
  problemasDoDePara,
  rotuloDaNatureza,
} from '../../valores/dePara'
import { gravarNoRascunho } from '../chamadas'
import { CampoDaJustificativa, JanelaDoItem } from '../JanelaDoItem'

export interface LinhaDoDePara {
  info: ChaveDoCatalogo
  rascunho?: unknown
  publicado?: { valor: unknown }
  sugestao?: { categoria_tarvo?: string; referencial_lr_lp?: string; modelo_itg1000_pequena?: string }
}

/**
 * Tells the user which group the typed code points to. When no nature label comes back for the
 * code, the hint asks for a check against the plan instead of leaving the field without help.
 */
function dicaDoReferencial(codigo: string): string {
  const grupo = rotuloDaNatureza(naturezaDoReferencial(codigo))
  return grupo
    ? `Este código costuma ser do grupo: ${grupo} (confira no plano referencial)`
    : 'Código fora dos grupos 1, 2.01–2.03 e 3: confira com o plano referencial.'
}

interface Props {
  linha: LinhaDoDePara
  rascunhoId: string
  aoFechar: () => void
}

export function DeParaDaCategoria({ linha: { info, rascunho, publicado, sugestao }, rascunhoId, aoFechar }: Props) {
  const { orgId, empresaId, empresaNome } = useArea()
  // Takes the first of draft, published value and suggestion that is a map, and takes it whole:
  // with a draft present, its missing fields are not filled from the published value, apart from
  // the referential code below.
  const inicial: Partial<DeParaDaConta> = [rascunho, publicado?.valor, sugestao].find(ehMapa) ?? {}
  const [conta, setConta] = useState(inicial.conta_do_escritorio ?? '')
  const [natureza, setNatureza] = useState(inicial.natureza_ecd ?? '')
  // Uses || so that an empty code also falls back to the suggestion. Only the text before the
  // first space is kept: "3.01 Receita" becomes "3.01".
  const [codigo, setCodigo] = useState((inicial.referencial_lr_lp || sugestao?.referencial_lr_lp || '').split(' ')[0]!)
  const [justificativa, setJustificativa] = useState('')
  // The mapping starts on the first day of the current month, so 2031-05-18 gives 2031-05-01. The
  // field that shows it is disabled, so the user can't move it.
  const inicio = `${hoje().slice(0, 7)}-01`
  // Without a suggestion the category is what remains of the key after the prefix, so the key must
  // begin with that prefix.
  const valor: DeParaDaConta = {
    categoria_tarvo: sugestao?.categoria_tarvo ?? info.chave.slice(PREFIXO_DO_DE_PARA.length),
    conta_do_escritorio: conta.trim(),
    natureza_ecd: natureza,
    referencial_lr_lp: codigo.trim(),
  }
  // Both checks run on the trimmed values. The red text waits until account and nature are filled,
  // so a form just opened doesn't greet the user with errors, although the window already receives
  // the problem.
  const erros = problemasDoDePara(valor).join('; ')
  const avisos = avisosDoDePara(valor).join('; ')
  // The item applies to the whole company, with no end date, and a blank justification is replaced
  // by a standard sentence.
  const gravar = () =>
    gravarNoRascunho(orgId, rascunhoId, `Rascunho — ${empresaNome}`, {
      empresaId,
      chave: info.chave,
      dimensoes: {},
      valor,
      evidencia: null,
      fonte: null,
      escopo: { tipo: 'cnpj', id: empresaId },
      unidade: 'tabela',
      vigencia: { inicio, fim: null },
      justificativa: justificativa.trim() || 'Conta do plano do escritório.',
    })

  return (
    <JanelaDoItem
      titulo={info.rotulo.replace(/^De-para: /, 'Conta de: ')}
      problema={erros || null}
      gravar={gravar}
      aoFechar={aoFechar}
    >
      {info.explicacao && <p>{info.explicacao}</p>}
      {sugestao && (
        <Aviso gravidade="info">
          <strong>Sugestão da Base (confirme ou troque)</strong>
          <p>{sugestao.referencial_lr_lp}</p>
          {sugestao.modelo_itg1000_pequena && (
            <p>Modelo para pequena empresa (ITG 1000): {sugestao.modelo_itg1000_pequena}</p>
          )}
        </Aviso>
      )}
      <CampoForm label="Conta no plano do escritório">
        <CampoTexto placeholder="ex.: 4.1.01.001" value={conta} aoMudar={setConta} />
      </CampoForm>
      <CampoForm label="Natureza da conta (ECD)">
        <Selecao
          ordenar={false}
          value={natureza}
          aoEscolher={setNatureza}
          vazio="— escolha —"
          opcoes={[...NATUREZAS_DA_CONTA].map(([id, rotulo]) => ({ id, nome: `${id} — ${rotulo}` }))}
        />
      </CampoForm>
      <CampoForm label="Código do plano referencial" hint={dicaDoReferencial(codigo)}>
        <CampoTexto value={codigo} aoMudar={setCodigo} />
      </CampoForm>
      <CampoForm label="Vale a partir de">
        <CampoTexto disabled value={diaBr(inicio)} />
      </CampoForm>
      <CampoDaJustificativa valor={justificativa} mudar={setJustificativa} />
      {erros && conta.trim() && natureza && <p className="text-red-700">{erros}.</p>}
      {!erros && avisos && <Aviso>{avisos}. Se estiver certo, pode guardar — isto não impede a publicação.</Aviso>}
    </JanelaDoItem>
  )
}
