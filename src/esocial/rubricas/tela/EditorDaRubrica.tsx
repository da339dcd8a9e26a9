import { useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { type CamposDaRubrica, validarRubrica } from '@/convencoes/rubricas/tabela/validarRubrica'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '../../pedirAoEsocial'
import { inicioDasRubricas } from '../linhasDoPadrao'
import { CamposDoS1010 } from './CamposDoS1010'

/** Sem `linha`, cria. A ligação com a verba fica como está. */
export async function salvarRubrica(
  empresaId: string,
  linha: RubricaDaEmpresa | undefined,
  { verba: _, ...dados }: CamposDaRubrica,
  iniValid: string,
) {
  const { verbaTiradaDe, evento, eventoId } = await pedirAoEsocial<
    typeof import('@/convencoes/rubricas/servidor/salvarLinhaDeTabela.acao')
  >({
    acao: 'salvarLinhaDeTabela',
    empresaId,
    nova: !linha,
    ...(linha && { aoAbrir: { ...linha.dados, iniValid: linha.iniValid } }),
    linha: { tipo: 'rubrica', codigo: dados.codRubr ?? '', iniValid, fimValid: linha?.fimValid ?? null, dados },
  })
  const frases = [
    `Rubrica ${linha ? 'salva' : 'criada'} — a conferir pelo contador.`,
    verbaTiradaDe && `A verba saiu da rubrica ${verbaTiradaDe}.`,
    evento?.ok === false ? evento.motivo : eventoId && 'O S-1010 ficou em rascunho na aba Pede ação.',
  ]
  return frases.filter(Boolean).join(' ')
}

interface Props {
  empresa: Empresa
  linha?: RubricaDaEmpresa
  podeEditar: boolean
  aoFechar: () => void
}

export function EditorDaRubrica({ empresa, linha: guardada, podeEditar, aoFechar }: Props) {
  const [linha] = useState(guardada)
  const avisar = useToast()
  const { form, mudar } = useRascunho<CamposDaRubrica & { iniValid: string }>(() => ({
    ...linha?.dados,
    iniValid: linha?.iniValid ?? inicioDasRubricas(empresa, hoje().slice(0, 7)),
  }))
  const [salvando, setSalvando] = useState(false)
  const [erro, setErro] = useState('')
  const texto = (campo: 'codRubr' | 'dscRubr' | 'iniValid' | 'observacao', maxLength: number) => (
    <CampoTexto
      maxLength={maxLength}
      value={form[campo] ?? ''}
      disabled={campo === 'codRubr' && !!linha}
      aoMudar={texto => mudar({ ...form, [campo]: texto })}
    />
  )

  async function salvar() {
    const { iniValid, ...dados } = form
    const validada = validarRubrica(dados, { iniValid, aceitarSemNatureza: linha && !linha.dados.natRubr })
    if (!validada.ok) return setErro(validada.motivos.join(' '))
    setSalvando(true)
    try {
      avisar(await salvarRubrica(empresa.id, linha, dados, iniValid), 'success')
      aoFechar()
    } catch (falha) {
      setErro(mensagemDoErroDoEsocial(falha))
      setSalvando(false)
    }
  }

  return (
    <Janela
      open
      size="lg"
      title={linha ? `Rubrica ${linha.codigo}` : 'Nova rubrica'}
      salvando={salvando}
      onClose={aoFechar}
      footer={podeEditar && <RodapeDoFormulario rotulo="Salvar" salvando={salvando} aoSalvar={salvar} />}
    >
      <fieldset disabled={!podeEditar} className="min-w-0">
        <GradeDoFormulario>
          <CampoForm label="Código" required>
            {texto('codRubr', 30)}
          </CampoForm>
          <CampoForm label="Nome" required>
            {texto('dscRubr', 100)}
          </CampoForm>
          <CamposDoS1010 dados={form} mudar={mudanca => mudar({ ...form, ...mudanca })} />
          <CampoForm label="Vale a partir de" hint="AAAA-MM" required>
            {texto('iniValid', 7)}
          </CampoForm>
          <CampoForm label="Observação">{texto('observacao', 255)}</CampoForm>
        </GradeDoFormulario>
      </fieldset>
      {erro && (
        <Aviso gravidade="impede" papel="alert" className="mt-4">
          {erro}
        </Aviso>
      )}
    </Janela>
  )
}
